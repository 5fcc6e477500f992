import { Check, Copy, SquareTerminal } from "lucide-react";
import { translate } from "../../text/translate.ts";

interface SetupCommandBoxProps {
  command: string;
  copied?: boolean;
  onCopy?: () => void;
  /** Otherwise the button stands elsewhere, and long instructions scroll. */
  showCopy?: boolean;
}

/** What the user takes to a coding tool to connect an agent. */
export function SetupCommandBox({ command, copied = false, onCopy, showCopy = true }: SetupCommandBoxProps) {
  return (
    <>
      {/* In reach of the keyboard, which scrolls it. */}
      <div className="setup-command" data-short={!showCopy} tabIndex={showCopy ? undefined : 0}>
        <SquareTerminal className="icon s16" aria-hidden />
        <p data-testid="text-setup-command">{command}</p>
      </div>
      {showCopy && (
        <button type="button" className="wide-button compact" onClick={onCopy} data-testid="button-copy-setup-command">
          <CopyLabel copied={copied} />
        </button>
      )}
    </>
  );
}

/** The inside of a button that copies the instructions. */
export function CopyLabel({ copied }: { copied: boolean }) {
  const Icon = copied ? Check : Copy;
  return (
    <>
      <Icon className="icon s16" aria-hidden />
      {translate(copied ? "agents.agent.copied" : "agents.agent.copy")}
    </>
  );
}
