import { useMemo } from "react";
import { hasNativeDownloads } from "../../app/platform.ts";
import { translate } from "../../text/translate.ts";
import { type FileToSave, runDownload, useDownloadsStore } from "./downloadsStore.ts";
import { getSavedDownload, openSavedDownload } from "./savedDownloads.ts";

type SaveState = "ready" | "saving" | "saved" | "failed";

export interface FileDownload {
  state: SaveState;
  /** From 0 to 1, once it is known. */
  progress: number | null;
  /** The state in words; empty while there is nothing to tell. */
  status: string;
  /** Says what a tap does. */
  actionLabel: string;
  activate(): Promise<void>;
}

const ACTION_LABELS = {
  ready: "shared.downloads.downloadFile",
  saving: "shared.downloads.downloadFile",
  saved: hasNativeDownloads ? "shared.downloads.openFile" : "shared.downloads.fileDownloaded",
  failed: "shared.downloads.retryFile",
} as const;

/** How far the saving of a file is, the same in every view of it. Without an address a tap does nothing. */
export function useFileDownload(file: FileToSave): FileDownload {
  const { url, name, mimeType } = file;
  const entry = useDownloadsStore((store) => store.downloads.get(url));
  const remembered = useMemo(() => getSavedDownload(url), [url]);
  const earlier = entry ? undefined : remembered;
  const location = entry?.status === "saved" ? entry.uri : earlier;
  const state = entry?.status ?? (location ? "saved" : "ready");
  const progress = entry?.status === "saving" ? entry.progress : null;

  async function activate(): Promise<void> {
    if (!url) return;
    try {
      // A browser can't open it, and its user may have cancelled the saving or deleted the file: it is saved anew there.
      if (location && hasNativeDownloads && (await openSavedDownload(url, location, mimeType))) return;
    } catch (error) {
      // The file is still there, and the phone has said itself why it doesn't open.
      console.error("[useFileDownload] Failed to open saved file:", error);
      return;
    }
    await runDownload(file);
  }

  return {
    state,
    progress,
    status: statusText(state, progress),
    actionLabel: translate(ACTION_LABELS[state], { name }),
    activate,
  };
}

function statusText(state: SaveState, progress: number | null): string {
  switch (state) {
    case "ready":
      return "";
    case "saving":
      return progress === null
        ? translate("shared.downloads.downloading")
        : translate("shared.downloads.downloadingPercent", { percent: Math.round(progress * 100) });
    case "saved":
      return translate(hasNativeDownloads ? "shared.downloads.savedTapToOpen" : "shared.downloads.downloaded");
    case "failed":
      return translate("shared.downloads.failed");
  }
}
