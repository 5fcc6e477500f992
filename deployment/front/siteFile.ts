import { join, normalize, sep } from "node:path";

interface SiteFile {
  file: string;
  cacheControl: string;
}

export const DOWNLOADS = "/download/";

const NAMED_BY_CONTENT = "public, max-age=31536000, immutable";
const ASK_EACH_TIME = "no-cache";

/**
 * The hosting rule of the app: a file is served as itself, and every other path is one of the app's own and gets the
 * page. Only a missing build file or download is missing: the page in its place would be run as a script.
 */
export function siteFile(folder: string, pathname: string, isFile: (file: string) => boolean): SiteFile | undefined {
  const file = fileWithin(folder, pathname);
  const isAsset = pathname.startsWith("/assets/");
  if (file && isFile(file)) return { file, cacheControl: isAsset ? NAMED_BY_CONTENT : ASK_EACH_TIME };
  return isAsset || pathname.startsWith(DOWNLOADS)
    ? undefined
    : { file: join(folder, "index.html"), cacheControl: ASK_EACH_TIME };
}

function fileWithin(folder: string, pathname: string): string | undefined {
  try {
    const file = normalize(join(folder, decodeURIComponent(pathname)));
    return file.startsWith(folder + sep) ? file : undefined;
  } catch {
    return undefined;
  }
}
