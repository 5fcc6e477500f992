/*
 * A button that shows the current skin tone on a sample hand and opens a menu of all tones. The
 * chosen tone belongs to the parent; only whether the menu is open is kept here.
 */
import { useRef, useState } from "react";
import { translate } from "../../text/translate.ts";

/**
 * The position is the tone's number, as it is passed to onChoose, so the order must stay.
 */
const TONES = ["default", "light", "mediumLight", "medium", "mediumDark", "dark"] as const;

/**
 * Tone 1 gives U+1F3FB, the lightest modifier, and tone 5 gives U+1F3FF, the darkest.
 */
const sampleOf = (tone: number) => (tone === 0 ? "✋" : `✋${String.fromCodePoint(0x1f3fa + tone)}`);

export function SkinToneChoice({ tone, onChoose }: { tone: number; onChoose(tone: number): void }) {
  const [open, setOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const label = translate("widgets.emoji.skinTone");

  function choose(chosen: number): void {
    onChoose(chosen);
    setOpen(false);
    // The radio that had the focus goes away with the menu.
    button.current?.focus();
  }

  return (
    <div className="emoji-tones">
      <button
        ref={button}
        type="button"
        aria-label={label}
        title={label}
        aria-expanded={open}
        onClick={() => setOpen(!open)}
        data-testid="emoji-skin-tone"
      >
        {sampleOf(tone)}
      </button>
      {open && (
        <div className="menu" role="radiogroup" aria-label={label}>
          {TONES.map((name, index) => (
            <button
              key={name}
              type="button"
              role="radio"
              aria-checked={index === tone}
              aria-label={translate(`widgets.emoji.tones.${name}`)}
              onClick={() => choose(index)}
            >
              {sampleOf(index)}
            </button>
          ))}
        </div>
      )}
    </div>
  );
}
