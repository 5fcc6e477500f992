/*
 * Frames the shared agents view as a settings page with a title and an introduction, in its wide
 * layout; the inner div scrolls, not the page around it.
 */
import { translate } from "../../text/translate.ts";
import { AgentsHome } from "./AgentsHome.tsx";

/** The agents area of a wide window. */
export function AgentsPage() {
  return (
    <main className="settings-pages h-full" data-testid="agents-page">
      <div className="min-h-0 flex-1 overflow-y-auto">
        <div className="page-shell">
          <h1>{translate("agents.title")}</h1>
          <p className="subtitle">{translate("agents.intro")}</p>
          <AgentsHome wide />
        </div>
      </div>
    </main>
  );
}
