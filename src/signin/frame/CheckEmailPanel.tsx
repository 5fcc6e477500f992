/*
 * Tells the user to open the link in an e-mail, and offers to send it again, to change the address
 * or to go to the sign-in page. The panel knows nothing of the link itself: the caller supplies
 * the sending and the way back, and the panel only tracks whether a sending runs and how the last
 * one ended.
 */
import { LoaderCircle, Mail } from "lucide-react";
import { type ReactNode, useState } from "react";
import { Link } from "react-router";
import { translate } from "../../text/translate.ts";

interface CheckEmailPanelProps {
  /** Names the address. */
  line: ReactNode;
  testId: string;
  /**
   * Has to reject when the sending fails: whatever it resolves with counts as sent.
   */
  onResend: () => Promise<unknown>;
  onChangeEmail: () => void;
}

/** Waits with the user for the link in an e-mail. */
export function CheckEmailPanel({ line, testId, onResend, onChangeEmail }: CheckEmailPanelProps) {
  const [sending, setSending] = useState(false);
  const [result, setResult] = useState<"sent" | "sendFailed">();

  // A failure ends here as a line below the buttons, so the caller hears nothing of it. That also
  // lets the last step free the button after either outcome.
  async function resend() {
    setSending(true);
    // Takes the old line away first, so that the same outcome twice in a row still shows as news.
    setResult(undefined);
    try {
      await onResend();
      setResult("sent");
    } catch {
      setResult("sendFailed");
    }
    setSending(false);
  }

  return (
    <div className="grid justify-items-center gap-3 text-center" data-testid={testId}>
      <span className="step-tile mb-1">
        <Mail className="icon s24" aria-hidden />
      </span>
      <h2 className="type-title">{translate("auth.checkEmail.title")}</h2>
      <p className="mb-3 text-dimmed wrap-anywhere">{line}</p>
      <Link to="/login" className="wide-button" data-testid="link-check-email-sign-in">
        {translate("auth.checkEmail.goToSignIn")}
      </Link>
      <div className="flex items-center text-faint">
        <button
          type="button"
          className="text-button"
          disabled={sending}
          aria-busy={sending}
          onClick={() => void resend()}
          data-testid="button-check-email-resend"
        >
          {sending && <LoaderCircle className="icon s14 spin" aria-hidden />}
          {translate(sending ? "auth.checkEmail.sending" : "auth.checkEmail.sendAgain")}
        </button>
        <span aria-hidden="true">·</span>
        <button type="button" className="text-button" onClick={onChangeEmail} data-testid="button-check-email-change">
          {translate("auth.checkEmail.useDifferentEmail")}
        </button>
      </div>
      {result && (
        <p role="status" className={`type-note ${result === "sent" ? "text-success" : "text-danger"}`}>
          {translate(`auth.checkEmail.${result}`)}
        </p>
      )}
    </div>
  );
}
