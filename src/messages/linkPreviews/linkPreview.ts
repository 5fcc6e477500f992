import { parseUrl } from "../../app/links/parseUrl.ts";

export interface LinkPreview {
  url: string;
  title?: string;
  description?: string;
  /** An mxc address from the homeserver, or an https address from the page itself. */
  image?: string;
  siteName?: string;
}

/** What some sites show to robots in place of the page. */
const BLOCKED_PREVIEW_TITLES = new Set([
  "环境异常",
  "未知错误",
  "参数错误",
  "访问过于频繁，请用微信扫描二维码进行访问",
]);

/** `tag` gives the value of an Open Graph key. A page without title and description has no preview. */
export function buildLinkPreview(
  url: string,
  tag: (key: string) => string | undefined,
  image: string | undefined,
): LinkPreview | undefined {
  const title = tag("og:title");
  const description = tag("og:description");
  if (title ? BLOCKED_PREVIEW_TITLES.has(title) : !description) return undefined;
  const siteName = tag("og:site_name") ?? parseUrl(url)?.hostname.replace(/^www\./, "");
  return { url, title, description, image, siteName };
}

export function trimmedText(value: unknown): string | undefined {
  return (typeof value === "string" && value.trim()) || undefined;
}
