/*
 * Picks the one icon that fits the state of a download. The settled states return first, so what
 * follows them deals with saving alone: a spinner while the progress is unknown, then a ring that
 * fills.
 */
import { Check, CircleExclamationPoint, Download, ExternalLink, LoaderCircle } from "lucide-react";
import { hasNativeDownloads } from "../../app/platform.ts";
import { translate } from "../../text/translate.ts";
import type { FileDownload } from "./useFileDownload.ts";

export function DownloadStatusIcon({ state, progress }: Pick<FileDownload, "state" | "progress">) {
  if (state === "ready") return <Download className="icon opacity-60" aria-hidden />;
  if (state === "failed") return <CircleExclamationPoint className="icon" aria-hidden />;
  if (state === "saved") {
    // In the phone app a tap on a saved file opens it, so the icon says that instead of showing a
    // tick.
    if (hasNativeDownloads) return <ExternalLink className="icon" data-testid="download-open" aria-hidden />;
    return <Check className="icon" aria-hidden />;
  }
  if (progress === null) return <LoaderCircle className="icon spin" aria-hidden />;

  // A progress of 0.426 gives 43. The circle's pathLength of 100 lets the dash take that number as
  // it is.
  const percent = Math.round(progress * 100);
  return (
    <svg
      className="size-5.5 flex-none -rotate-90"
      viewBox="0 0 22 22"
      fill="none"
      stroke="currentColor"
      strokeWidth={2.5}
      role="progressbar"
      aria-label={translate("shared.downloads.downloading")}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
      data-testid="download-progress"
    >
      <circle cx={11} cy={11} r={9} opacity={0.25} />
      <circle cx={11} cy={11} r={9} pathLength={100} strokeDasharray={`${percent} 100`} strokeLinecap="round" />
    </svg>
  );
}
