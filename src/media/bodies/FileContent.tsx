/*
 * Draws a file as a row with its name, size and transfer state, where a press on the row activates
 * the download. The pending upload and the download hook each report a state, and a running upload
 * wins over the download. Files of a kind that the viewer knows get an extra button that opens
 * them, and the state icon then moves out of the link to stand beside it.
 */
import { Eye, LoaderCircle } from "lucide-react";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { detectFileKind } from "../../model/files/fileKinds.ts";
import { FileName } from "../../model/files/FileName.tsx";
import { FileTypeBadge } from "../../model/files/FileTypeBadge.tsx";
import { type FileMessage, viewFileOfMessage } from "../../model/files/fileViewerStore.ts";
import { formatFileSize } from "../../model/files/formatFileSize.ts";
import { isOnItsWay, type MediaContent } from "../../model/files/readMediaContent.ts";
import { translate } from "../../text/translate.ts";
import { usePendingUpload } from "../attachments/pendingUploadsStore.ts";
import { DownloadStatusIcon } from "../downloads/DownloadStatusIcon.tsx";
import { useFileDownload } from "../downloads/useFileDownload.ts";

export function FileContent({ media, message }: { media: MediaContent; message: FileMessage }) {
  const { url, body, info, encryptedFile } = media;
  const upload = usePendingUpload(url, message.eventId);
  const download = useFileDownload({
    url: isOnItsWay(url) ? "" : url,
    name: body,
    mimeType: info.mimetype,
    size: info.size,
    encryptedFile,
  });
  // Either sign is enough: the placeholder in the url, or the upload entry that belongs to this
  // message.
  const uploading = url === "uploading..." || upload?.status === "uploading";
  const state = uploading ? "uploading" : download.state;
  // Only an undefined size is left out, so a file of 0 bytes still shows its size. Once the file
  // is saved, the status stands alone.
  const size = info.size === undefined || state === "saved" ? "" : formatFileSize(info.size);
  const status = uploading ? translate("widgets.message.uploading") : download.status;
  // Empty parts drop out before the join, so a status without a size has no dot in front of it.
  const facts = [size, status].filter(Boolean).join(" · ");
  // Not the plain opposite of uploading: a url can still be on its way when its upload has failed,
  // and then neither the viewer nor a state icon is offered.
  const isThere = !uploading && !isOnItsWay(url);
  const viewable = isThere && detectFileKind(body, info.mimetype) !== null;
  const stateIcon = <DownloadStatusIcon state={download.state} progress={download.progress} />;

  // The link has no href, so the browser gives it neither focus nor a click on Enter; tabIndex and
  // onKeyDown supply both.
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
        aria-label={`${download.actionLabel} ${facts}`.trim()}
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
          <FileName name={body} /> <small className="cut">{facts}</small>
        </span>
        {isThere && !viewable && stateIcon}
      </a>
      {viewable && (
        <>
          <IconButton
            icon={Eye}
            className="*:opacity-60"
            label={translate("widgets.message.openFile", { name: body })}
            onClick={() => viewFileOfMessage(message, media)}
            data-testid="button-view-file"
          />
          {/* The same as the link, which is the one for the keyboard. */}
          <span className="icon-button" onClick={download.activate}>
            {stateIcon}
          </span>
        </>
      )}
    </div>
  );
}
