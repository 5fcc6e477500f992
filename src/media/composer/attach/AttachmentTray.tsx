import { X } from "lucide-react";
import { translate } from "../../../text/translate.ts";
import { FileTypeBadge } from "../../bodies/FileTypeBadge.tsx";
import type { WaitingAttachmentItem } from "./trayStore.ts";
import { WaitingPicture } from "./WaitingPicture.tsx";

interface AttachmentTrayProps {
  items: readonly WaitingAttachmentItem[];
  onRemove(item: WaitingAttachmentItem): void;
}

export function AttachmentTray({ items, onRemove }: AttachmentTrayProps) {
  if (items.length === 0) return null;
  return (
    <ul className="tray" aria-label={translate("widgets.attach.tray")} data-testid="attachment-tray">
      {items.map((item) => (
        <WaitingAttachment key={item.id} file={item.file} onRemove={() => onRemove(item)} />
      ))}
    </ul>
  );
}

function WaitingAttachment({ file, onRemove }: { file: File; onRemove(): void }) {
  const { name } = file;
  return (
    <li data-testid="waiting-attachment" data-name={name}>
      {file.type.startsWith("image/") ? (
        <WaitingPicture file={file} />
      ) : (
        <span className="named" title={name}>
          <FileTypeBadge name={name} />
          <span className="cut">{name}</span>
        </span>
      )}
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
