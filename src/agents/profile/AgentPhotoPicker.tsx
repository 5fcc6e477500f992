/*
 * Shows an agent's picture, or its initials, with a button that opens the browser's file chooser.
 * With neither a picture nor a name there is just a large button for adding one. Both buttons
 * click the same hidden file input, and the chosen file goes to the caller, who has to store it
 * and pass in the new address.
 */
import { Camera, LoaderCircle, Plus } from "lucide-react";
import { type ReactNode, useRef } from "react";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { translate } from "../../text/translate.ts";

interface AgentPhotoPickerProps {
  /** Chooses the colour behind the initials; the name does when there is none. */
  seed?: string;
  /**
   * A name of nothing but spaces counts as none, as there would be no initials to show.
   */
  name: string;
  /**
   * Also the avatar's key: a new address mounts a new avatar, which keeps no state from the
   * picture before.
   */
  src?: string;
  busy?: boolean;
  onPick(photo: File): void;
  children?: ReactNode;
}

/** An agent's picture, with the button that changes it. */
export function AgentPhotoPicker({ seed, name, src, busy = false, onPick, children }: AgentPhotoPickerProps) {
  const chooser = useRef<HTMLInputElement>(null);
  const choose = () => chooser.current?.click();
  return (
    <div className="agent-head">
      {src || name.trim() ? (
        <div className="own-photo">
          <Avatar key={src} size={84} src={src} alt={name} fallbackText={name} colorSeed={seed ?? name} />
          {busy && (
            <span className="busy">
              <LoaderCircle className="icon s24 spin" aria-hidden />
            </span>
          )}
          <button
            type="button"
            aria-label={translate(src ? "agents.fields.changePhoto" : "agents.fields.addPhoto")}
            disabled={busy}
            onClick={choose}
            data-testid="button-agent-photo"
          >
            <Camera className="icon s16" aria-hidden />
          </button>
        </div>
      ) : (
        <button
          type="button"
          className="add-photo"
          aria-label={translate("agents.fields.addPhoto")}
          onClick={choose}
          data-testid="button-agent-photo"
        >
          <Plus className="icon s24" aria-hidden />
        </button>
      )}
      <input
        ref={chooser}
        type="file"
        accept="image/*"
        hidden
        onChange={({ target }) => {
          // Has to be read before the input is cleared, since clearing it empties the list of
          // files too.
          const photo = target.files?.[0];
          // Otherwise the same file could not be chosen again.
          target.value = "";
          // There is no file when the choice was emptied, and then the caller hears nothing.
          if (photo) onPick(photo);
        }}
        data-testid="input-agent-photo"
      />
      {children}
    </div>
  );
}
