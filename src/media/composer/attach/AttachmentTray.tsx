import { X } from "lucide-react";
import { guardPresses } from "../../../app/ui/guardPresses.ts";
import { detectFileKind, isTooLargeToPreview } from "../../../model/files/fileKinds.ts";
import { FileTypeBadge } from "../../../model/files/FileTypeBadge.tsx";
import { useFileViewerStore } from "../../../model/files/fileViewerStore.ts";
import { fileTitle } from "../../../model/files/shownFileName.ts";
import type { WaitingFile } from "../../../model/unsent/keptFiles.ts";
import { translate } from "../../../text/translate.ts";
import { WaitingPicture } from "./WaitingPicture.tsx";

interface AttachmentTrayProps {
  roomId: string;
  items: readonly WaitingFile[];
  onRemove(item: WaitingFile): void;
}

export function AttachmentTray({ roomId, items, onRemove }: AttachmentTrayProps) {
  if (items.length === 0) return null;
  return (
    <ul className="tray" aria-label={translate("widgets.attach.tray")} data-testid="attachment-tray">
      {items.map((item) => (
        <WaitingAttachment key={item.id} roomId={roomId} item={item} onRemove={() => onRemove(item)} />
      ))}
    </ul>
  );
}

interface WaitingAttachmentProps {
  roomId: string;
  item: WaitingFile;
  onRemove(): void;
}

function WaitingAttachment({ roomId, item: { id, file, standIn = false }, onRemove }: WaitingAttachmentProps) {
  const name = fileTitle(file.name);
  const isPicture = file.type.startsWith("image/");
  // Also handed to `WaitingPicture`, which shows it in place of a picture that can't be drawn.
  const asFile = <FileTile roomId={roomId} file={file} standIn={standIn} />;
  return (
    <li {...guardPresses(id, 1)} data-testid="waiting-attachment" data-name={name}>
      {isPicture && standIn && <span className="square" title={name} />}
      {isPicture && !standIn && <WaitingPicture file={file} otherwise={asFile} />}
      {!isPicture && asFile}
      <button
        type="button"
        className="remove"
        aria-label={translate("widgets.attach.remove", { name })}
        onClick={onRemove}
        data-testid="button-remove-attachment"
      >
        <X className="icon" aria-hidden />
      </button>
    </li>
  );
}

function FileTile({ roomId, file, standIn }: { roomId: string; file: File; standIn: boolean }) {
  const { size } = file;
  const name = fileTitle(file.name);
  // A file of unknown type has an empty string here. Undefined leaves the name as the only hint
  // for `detectFileKind`.
  const mimeType = file.type || undefined;
  const kind = detectFileKind(name, mimeType);
  // The null check has to come before `kind.kind` is read. What can't be viewed still shows its
  // name, on a disabled button.
  const viewable = !standIn && kind !== null && !isTooLargeToPreview(size, kind.kind);
  return (
    <button
      type="button"
      className="named"
      title={name}
      aria-label={viewable ? translate("widgets.attach.open", { name }) : name}
      disabled={!viewable}
      onClick={() => useFileViewerStore.getState().open({ roomId, url: "", name, mimeType, size, blob: file })}
      data-testid={viewable ? "button-open-attachment" : undefined}
    >
      <FileTypeBadge name={name} />
      <span className="cut">{name}</span>
    </button>
  );
}
