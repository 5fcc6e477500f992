/*
 * A round icon button around useFileDownload, which supplies the state, the label and the action,
 * while DownloadStatusIcon draws the state.
 */
import { classNames } from "../../app/ui/classNames.ts";
import type { FileToSave } from "./downloadsStore.ts";
import { DownloadStatusIcon } from "./DownloadStatusIcon.tsx";
import { useFileDownload } from "./useFileDownload.ts";

interface DownloadButtonProps extends Omit<FileToSave, "open"> {
  className?: string;
  testId: string;
}

/** Saves a file without opening it. */
export function DownloadButton({ className, testId, ...file }: DownloadButtonProps) {
  // The first tap only saves. Once the file is saved, a tap in the phone app still opens it, since
  // activate does that itself.
  const { state, progress, actionLabel, activate } = useFileDownload({ ...file, open: false });
  return (
    <button
      type="button"
      className={classNames("icon-button rounded-full", className)}
      aria-label={actionLabel}
      onClick={(event) => {
        // Keeps the click from also reaching a handler of an element around the button.
        event.stopPropagation();
        void activate();
      }}
      data-testid={testId}
      data-file-state={state}
      data-file-name={file.name}
    >
      <DownloadStatusIcon state={state} progress={progress} />
    </button>
  );
}
