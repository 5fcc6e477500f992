import { saveBlobToDevice } from "../../../app/native/savedFiles.ts";
import { isAndroid } from "../../../app/platform.ts";
import type { ViewerFile } from "../../../model/files/fileViewerStore.ts";
import { getSavedDownload, openSavedDownload, setSavedDownload } from "../../downloads/savedDownloads.ts";
import { pageAroundFrame } from "./safeHtmlPage.ts";

const HTML_PREVIEW_SANDBOX = "allow-scripts allow-forms allow-modals allow-popups allow-popups-to-escape-sandbox";
const HTML = "text/html";
const URL_LIFETIME_MS = 60_000;

/** There the file may use the network, and still has an origin of its own. */
function makeBrowserWrapperPage(html: string, title: string): string {
  return pageAroundFrame({ html, title, sandbox: HTML_PREVIEW_SANDBOX });
}

/** Call it within the click: a browser opens no tab later. */
export async function openPageInBrowser(file: ViewerFile, html: string): Promise<void> {
  try {
    if (isAndroid()) return await openSavedCopy(file, html);
    // The one object URL that isn't inert: the page is the app's own.
    const url = URL.createObjectURL(new Blob([makeBrowserWrapperPage(html, file.name)], { type: HTML }));
    window.open(url, "_blank", "noopener,noreferrer");
    setTimeout(() => URL.revokeObjectURL(url), URL_LIFETIME_MS);
  } catch (error) {
    // The page stays on screen, and the button can be pressed again.
    console.error("[openPageInBrowser] Failed to open in the browser:", error);
  }
}

async function openSavedCopy({ url, name }: ViewerFile, html: string): Promise<void> {
  const location = url && getSavedDownload(url);
  if (location && (await openSavedDownload(url, location, HTML, { browser: true }))) return;
  const { uri } = await saveBlobToDevice(new Blob([html], { type: HTML }), name, HTML, { browser: true });
  if (url) setSavedDownload(url, uri);
}
