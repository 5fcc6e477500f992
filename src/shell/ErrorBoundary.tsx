/*
 * Catches what its children throw while rendering and swaps them for an error card. React first
 * derives the state from the error, which makes the next render draw the card, and then calls the
 * catch hook, which logs and reports it. The card's first button clears that state to try the
 * children again; the second reloads the page.
 */
import { TriangleAlert } from "lucide-react";
import { Component, type ErrorInfo, type ReactNode } from "react";
import { reportClientError } from "../app/errors/clientErrorReports.ts";
import { translate } from "../text/translate.ts";

interface ErrorBoundaryState {
  hasError: boolean;
  /**
   * Kept apart from the flag because anything can be thrown, even undefined.
   */
  error?: unknown;
}

/** The innermost views at which rendering failed, one line each. */
function failedViews(info: ErrorInfo): string {
  // The stack may begin with a line break; untrimmed, an empty line would use up one of the three
  // places. Views A, B, C and D give "at A < at B < at C".
  const lines = (info.componentStack ?? "").trim().split("\n");
  return lines
    .slice(0, 3)
    .map((line) => line.trim())
    .join(" < ");
}

/** Shows an error card in place of views that failed to render. React offers this to classes only. */
export class ErrorBoundary extends Component<{ children: ReactNode }, ErrorBoundaryState> {
  override state: ErrorBoundaryState = { hasError: false };

  /**
   * Runs during rendering, so it has to stay free of side effects; the reporting waits for
   * componentDidCatch.
   */
  static getDerivedStateFromError(error: unknown): ErrorBoundaryState {
    return { hasError: true, error };
  }

  override componentDidCatch(error: unknown, info: ErrorInfo): void {
    console.error("[ErrorBoundary] Caught error:", error, info);
    reportClientError("screen-crash", error, { component: failedViews(info) });
  }

  override render(): ReactNode {
    if (!this.state.hasError) return this.props.children;
    const { error } = this.state;
    return (
      <div className="error-screen">
        <TriangleAlert className="icon s24" aria-hidden />
        <h1>{translate("shared.errorScreen.title")}</h1>
        <p>{translate("shared.errorScreen.body")}</p>
        {error instanceof Error && <pre>{error.message}</pre>}
        <div className="dialog-actions">
          <button
            type="button"
            className="action"
            onClick={() => this.setState({ hasError: false, error: undefined })}
            data-testid="button-try-again"
          >
            {translate("shared.errorScreen.tryAgain")}
          </button>
          <button
            type="button"
            className="action primary"
            onClick={() => location.reload()}
            data-testid="button-reload-page"
          >
            {translate("shared.errorScreen.reload")}
          </button>
        </div>
        <p className="hint">{translate("shared.errorScreen.hint")}</p>
      </div>
    );
  }
}
