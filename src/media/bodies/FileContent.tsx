import { LoaderCircle } from "lucide-react";
import { translate } from "../../text/translate.ts";
import { usePendingUpload } from "../attachments/pendingUploadsStore.ts";
import { DownloadStatusIcon } from "../downloads/DownloadStatusIcon.tsx";
import { useFileDownload } from "../downloads/useFileDownload.ts";
import { formatFileSize } from "../files/formatFileSize.ts";
import { FileTypeBadge } from "./FileTypeBadge.tsx";
import { isOnItsWay, type MediaBodyProps } from "./readMediaContent.ts";

export function FileContent({ media, eventId }: MediaBodyProps) {
  const { url, body, info, encryptedFile } = media;
  const upload = usePendingUpload(url, eventId);
  const download = useFileDownload({
    url: isOnItsWay(url) ? "" : url,
    name: body,
    mimeType: info.mimetype,
    size: info.size,
    encryptedFile,
  });
  const uploading = url === "uploading..." || upload?.status === "uploading";
  const state = uploading ? "uploading" : download.state;
  const size = info.size === undefined || state === "saved" ? "" : formatFileSize(info.size);
  const status = uploading ? translate("widgets.message.uploading") : download.status;

  return (
    <div
      className="file"
      aria-busy={uploading || state === "saving"}
      data-file-state={state}
      data-testid={`file-${body}`}
    >
      <a
        role="link"
        tabIndex={0}
        aria-label={download.actionLabel}
        aria-disabled={isOnItsWay(url)}
        onClick={download.activate}
        onKeyDown={(event) => event.key === "Enter" && download.activate()}
      >
        {uploading ? (
          <span className="file-kind" data-family="waiting">
            <LoaderCircle className="icon spin" aria-hidden />
          </span>
        ) : (
          <FileTypeBadge name={body} />
        )}
        <span className="words">
          <span className="cut">{body}</span>
          <small className="cut">{[size, status].filter(Boolean).join(" · ")}</small>
        </span>
        {!uploading && <DownloadStatusIcon state={download.state} progress={download.progress} />}
      </a>
    </div>
  );
}
