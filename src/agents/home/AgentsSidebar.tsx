/*
 * Frames the same agents view as a list column in its narrow layout, with a header bar that stays
 * put while the content below it scrolls.
 */
import { HeaderBar } from "../../app/ui/HeaderBar.tsx";
import { translate } from "../../text/translate.ts";
import { AgentsHome } from "./AgentsHome.tsx";

/** The agents area of a phone. */
export function AgentsSidebar() {
  return (
    <div className="list" data-testid="agents-sidebar">
      <HeaderBar borderless>
        <h2>{translate("agents.title")}</h2>
      </HeaderBar>
      <div className="min-h-0 flex-1 overflow-y-auto px-4 pb-4">
        <AgentsHome wide={false} />
      </div>
    </div>
  );
}
