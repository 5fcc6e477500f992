import { Camera, LoaderCircle } from "lucide-react";
import { type ReactNode, useRef } from "react";

interface PhotoButtonProps {
  label: string;
  /** The photo as it is now. */
  children: ReactNode;
  busy?: boolean;
  disabled?: boolean;
  onPick(file: File): void;
}

/** A group's photo, as the button that picks another. */
export function PhotoButton({ label, children, busy = false, disabled = false, onPick }: PhotoButtonProps) {
  const picker = useRef<HTMLInputElement>(null);
  const Icon = busy ? LoaderCircle : Camera;
  return (
    <>
      <button
        type="button"
        className="photo-button"
        aria-label={label}
        disabled={disabled || busy}
        onClick={() => picker.current?.click()}
      >
        {children}
        <i>
          <Icon className={busy ? "icon s14 spin" : "icon s14"} aria-hidden />
        </i>
      </button>
      <input
        ref={picker}
        type="file"
        accept="image/*"
        hidden
        onChange={({ target }) => {
          const file = target.files?.[0];
          // Otherwise the same file could not be picked again after a failure.
          target.value = "";
          if (file) onPick(file);
        }}
      />
    </>
  );
}
