import { SHARE_FILE_NAME_HEADER, SHARE_INBOX, SHARE_INBOX_TEXT } from "../../service-worker/protocol.ts";
import { useShareStore } from "./shareStore.ts";

/** Takes what the service worker kept for the page out of its inbox. Answers whether there was anything. */
export async function readShareInbox(): Promise<boolean> {
  if (!("caches" in globalThis)) return false;
  dropSharedParameter();
  if (!(await caches.has(SHARE_INBOX))) return false;
  const inbox = await caches.open(SHARE_INBOX);
  const entries = await inbox.keys();
  if (entries.length === 0) return false;

  const files: File[] = [];
  const unreadable: string[] = [];
  let text = "";
  for (const entry of entries) {
    const response = await inbox.match(entry);
    if (response && entry.url.endsWith(SHARE_INBOX_TEXT)) {
      text = await response.text();
    } else if (response) {
      const name = decodeURIComponent(response.headers.get(SHARE_FILE_NAME_HEADER) ?? "") || "file";
      // Into memory: a blob would still stand on the entry that is deleted next.
      const bytes = await response.arrayBuffer();
      if (bytes.byteLength > 0)
        files.push(new File([bytes], name, { type: response.headers.get("content-type") ?? "" }));
      else unreadable.push(name);
    }
    await inbox.delete(entry);
  }
  useShareStore.getState().receive({ files, text, unreadable });
  return true;
}

function dropSharedParameter(): void {
  const address = new URL(location.href);
  if (!address.searchParams.has("shared")) return;
  address.searchParams.delete("shared");
  history.replaceState(history.state, "", address);
  // Or the router would go on with the old address, and bring it back.
  window.dispatchEvent(new PopStateEvent("popstate", { state: history.state }));
}
