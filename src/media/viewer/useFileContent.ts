/*
 * Reads a file's content for the viewer, from the blob at hand or by download, and gives it as
 * text, as PDF bytes or as unreadable. Each result is kept with the source it was read from, which
 * is how the hook tells whether it still fits the file now shown.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { runSharedDownload } from "../../app/media/cache/runSharedDownload.ts";
import { downloadMedia } from "../../app/media/downloadMedia.ts";
import { type FileKind, isTooLargeToPreview } from "../../model/files/fileKinds.ts";
import type { ViewerFile } from "../../model/files/fileViewerStore.ts";
import { decodeTextIfNotBinary } from "./text/fileText.ts";

export type FileContent =
  | { state: "loading" }
  | { state: "unreadable" }
  | { state: "text"; text: string }
  | { state: "pdf"; bytes: Uint8Array };

/** What is in a file. Without a kind nothing is fetched. */
export function useFileContent(file: ViewerFile, kind: FileKind["kind"] | undefined): FileContent {
  const source = file.blob ?? file.url;
  const [read, setRead] = useState<{ source: Blob | string; content: FileContent }>();
  // As an effect event it sees the latest file, while only a new source or kind starts another
  // read.
  const load = useEffectEvent((as: FileKind["kind"]) => readFile(file, as));

  useEffect(() => {
    if (!kind) return undefined;
    let wanted = true;
    // No catch is needed here, as readFile turns its errors into "unreadable".
    void load(kind).then((content) => wanted && setRead({ source, content }));
    return () => {
      wanted = false;
    };
  }, [source, kind]);

  // Right after a switch to another file, the old content no longer matches and "loading" is given
  // instead.
  return read?.source === source ? read.content : { state: "loading" };
}

async function readFile(file: ViewerFile, kind: FileKind["kind"]): Promise<FileContent> {
  try {
    const blob = file.blob ?? (await download(file));
    // The sender may have told no size, or a wrong one.
    if (isTooLargeToPreview(blob.size, kind)) throw new Error("too large");
    const bytes = new Uint8Array(await blob.arrayBuffer());
    if (kind === "pdf") return { state: "pdf", bytes };
    const text = decodeTextIfNotBinary(bytes);
    return text === null ? { state: "unreadable" } : { state: "text", text };
  } catch (error) {
    console.error("[FileViewer] Failed to open file:", error);
    return { state: "unreadable" };
  }
}

function download({ url, mimeType, encryptedFile, size }: ViewerFile): Promise<Blob> {
  const client = getClient();
  // This throws before there is a promise, but within the try of readFile, so it too ends as
  // "unreadable".
  if (!client) throw new Error("No Matrix client");
  return runSharedDownload(url, (onProgress) =>
    downloadMedia(client, url, { mimeType, encryptedFile, expectedSize: size, onProgress }),
  );
}
