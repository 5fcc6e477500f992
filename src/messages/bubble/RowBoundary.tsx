import { Component, type ReactNode } from "react";
import { reportClientError } from "../../app/errors/clientErrorReports.ts";
import { translate } from "../../text/translate.ts";

interface RowBoundaryProps {
  /** A new value gives the row another try: an edit may have mended it. */
  resetKey: unknown;
  children: ReactNode;
}

interface RowBoundaryState {
  failed: boolean;
  triedKey: unknown;
}

/** Whatever somebody sends can spoil its own row at most, never the chat. */
export class RowBoundary extends Component<RowBoundaryProps, RowBoundaryState> {
  override state: RowBoundaryState = { failed: false, triedKey: this.props.resetKey };

  static getDerivedStateFromProps({ resetKey }: RowBoundaryProps, { triedKey }: RowBoundaryState) {
    return resetKey === triedKey ? null : { failed: false, triedKey: resetKey };
  }

  static getDerivedStateFromError(): Partial<RowBoundaryState> {
    return { failed: true };
  }

  override componentDidCatch(error: unknown): void {
    reportClientError("screen-crash", error, { component: "row" });
  }

  override render(): ReactNode {
    if (!this.state.failed) return this.props.children;
    return (
      <div className="message" data-testid="broken-row">
        <p className="deleted">{translate("widgets.message.cantShow")}</p>
      </div>
    );
  }
}
