/*
 * Draws the bar that switches Markdown on or off and applies formats. It holds no state: the mode
 * comes in as a prop, and each button only calls back to the composer.
 */
import { Bold, Code, Italic, List, SquareCode, X } from "lucide-react";
import { IconButton } from "../../../app/ui/IconButton.tsx";
import { translate } from "../../../text/translate.ts";
import type { FormatKind } from "./formatSelection.ts";

/**
 * `kind` is what `onFormat` receives, `label` the last part of the translation key. They differ in
 * spelling, as in "inline-code" and "inlineCode".
 */
const FORMATS = [
  { kind: "bold", icon: Bold, label: "bold" },
  { kind: "italic", icon: Italic, label: "italic" },
  { kind: "inline-code", icon: Code, label: "inlineCode" },
  { kind: "code-block", icon: SquareCode, label: "codeBlock" },
  { kind: "bullet-list", icon: List, label: "bulletList" },
] as const;

interface FormatBarProps {
  markdownMode: boolean;
  onToggleMarkdown(): void;
  onFormat(kind: FormatKind): void;
  onClose(): void;
}

/**
 * Preventing the default of mousedown keeps the focus and the selection in the text box, so a
 * format has something to apply to. The click still comes through.
 */
export function FormatBar({ markdownMode, onToggleMarkdown, onFormat, onClose }: FormatBarProps) {
  return (
    <div className="format-bar" onMouseDown={(event) => event.preventDefault()}>
      <button
        type="button"
        className="mode"
        aria-pressed={markdownMode}
        onClick={onToggleMarkdown}
        data-testid="button-toggle-markdown"
      >
        {translate("widgets.composer.markdown")}
      </button>
      {FORMATS.map(({ kind, icon, label }) => (
        <IconButton
          key={kind}
          icon={icon}
          label={translate(`widgets.composer.${label}`)}
          title={translate(`widgets.composer.${label}`)}
          onClick={() => onFormat(kind)}
        />
      ))}
      <i className="line" />
      <IconButton icon={X} label={translate("widgets.composer.closeFormatting")} onClick={onClose} />
    </div>
  );
}
