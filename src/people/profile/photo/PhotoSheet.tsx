/*
 * A sheet with the entries for taking, choosing, adjusting and removing the photo. The first two
 * click hidden file inputs, whose change event brings the file to `take`; the other two run the
 * caller's action directly. Whatever is chosen, the sheet closes before the action runs.
 */
import { Camera, Crop, Image, type LucideIcon, Trash2 } from "lucide-react";
import { type ChangeEvent, useRef } from "react";
import { classNames } from "../../../app/ui/classNames.ts";
import { Overlay, OverlayTitle } from "../../../app/ui/Overlay.tsx";
import { SettingsButton } from "../../../app/ui/settings/SettingsButton.tsx";
import { translate } from "../../../text/translate.ts";

interface PhotoSheetProps {
  open: boolean;
  onClose(): void;
  onPick(file: File): void;
  /**
   * Without this or `onRemove`, the entry in question is left out.
   */
  onAdjust?: () => void;
  onRemove?: () => void;
}

/** The ways to change the own photo. */
export function PhotoSheet({ open, onClose, onPick, onAdjust, onRemove }: PhotoSheetProps) {
  // The inputs differ only in `capture`, which asks a phone for its front camera. Browsers that
  // don't support it open the usual file dialog.
  const camera = useRef<HTMLInputElement>(null);
  const library = useRef<HTMLInputElement>(null);
  const title = translate("settings.profile.photo");

  function take({ target }: ChangeEvent<HTMLInputElement>): void {
    // Must be read before the value is cleared, which empties the input's list. The file itself
    // stays usable.
    const file = target.files?.[0];
    // Otherwise the same file could not be picked again.
    target.value = "";
    // With no file chosen, the sheet stays open for another try.
    if (file) closeAnd(() => onPick(file));
  }
  // Closes first, since the action may open the cropper, which should not appear along with the
  // sheet.
  function closeAnd(action: () => void): void {
    onClose();
    action();
  }

  return (
    <Overlay open={open} onClose={onClose} title={title} visibleTitle>
      <div className="sheet">
        <div className="head">
          <OverlayTitle>{title}</OverlayTitle>
        </div>
        <Entry icon={Camera} text="takePhoto" onClick={() => camera.current?.click()} />
        <Entry icon={Image} text="chooseFromLibrary" onClick={() => library.current?.click()} />
        {onAdjust && <Entry icon={Crop} text="adjustPhoto" onClick={() => closeAnd(onAdjust)} />}
        {onRemove && <Entry icon={Trash2} text="removePhoto" onClick={() => closeAnd(onRemove)} />}
        <div className="px-3 pt-2">
          <SettingsButton tone="secondary" onClick={onClose}>
            {translate("settings.cancel")}
          </SettingsButton>
        </div>
        <input ref={camera} type="file" accept="image/*" capture="user" hidden onChange={take} />
        <input ref={library} type="file" accept="image/*" hidden onChange={take} />
      </div>
    </Overlay>
  );
}

interface EntryProps {
  icon: LucideIcon;
  /**
   * The last part of the translation key, so a new entry needs a text under `settings.profile` as
   * well. `removePhoto` also gets the danger look.
   */
  text: "takePhoto" | "chooseFromLibrary" | "adjustPhoto" | "removePhoto";
  onClick(): void;
}

function Entry({ icon: Icon, text, onClick }: EntryProps) {
  return (
    <button type="button" className={classNames("menu-entry", text === "removePhoto" && "danger")} onClick={onClick}>
      <Icon className="icon" aria-hidden />
      {translate(`settings.profile.${text}`)}
    </button>
  );
}
