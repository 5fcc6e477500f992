/*
 * Loads the user's agents into a shared store and shows, by the store's status, either a notice, a
 * spinner or two sections: teams that the user leads and the user's agents. Both sections begin
 * with a card or tile for adding one, and clicks lead to other pages through the router. The outer
 * component starts the loading, and the grid reads the agents from the same store by itself, so
 * nothing but the layout flag is passed in.
 */
import { Bot, Plus } from "lucide-react";
import { useEffect } from "react";
import { useNavigate } from "react-router";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { EmptyState } from "../../app/ui/EmptyState.tsx";
import { PageSpinner } from "../../app/ui/settings/PageSpinner.tsx";
import { useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";
import { useTeamsILead } from "../../model/teams/useTeams.ts";
import { translate } from "../../text/translate.ts";
import { agentPath, teamPath } from "../agentPaths.ts";
import { AgentsNotLoaded } from "./AgentsNotLoaded.tsx";
import { AgentTile } from "./AgentTile.tsx";
import { StartTeamCard } from "./StartTeamCard.tsx";
import { TeamCard } from "./TeamCard.tsx";

interface AgentsHomeProps {
  wide: boolean;
}

/** The user's agents, and the teams that the user leads. */
export function AgentsHome({ wide }: AgentsHomeProps) {
  const clientReady = useSessionStore((state) => state.clientReady);
  const status = useMyAgentsStore((state) => state.status);
  const load = useMyAgentsStore((state) => state.load);
  // Stands before the early returns below, since React needs the same hooks in the same order on
  // each render. It runs on mounting and again when clientReady turns true; before that nothing is
  // loaded and the status stays as the store has it.
  useEffect(() => {
    if (clientReady) void load();
  }, [clientReady, load]);

  if (status === "unavailable") {
    return (
      <EmptyState
        icon={Bot}
        title={translate("agents.unavailable.title")}
        description={translate("agents.unavailable.body")}
      />
    );
  }
  if (status === "error") return <AgentsNotLoaded />;
  // Whatever is neither a failure nor "ready" counts as loading, so a new status in the store
  // would show the spinner until it gets a branch here.
  if (status !== "ready") return <PageSpinner />;
  return (
    <div className={wide ? "agents-home wide" : "agents-home"} data-testid="agents-home">
      <TeamsList />
      <AgentsGrid />
    </div>
  );
}

function TeamsList() {
  const navigate = useNavigate();
  const teams = useTeamsILead();
  return (
    <section>
      <h2 className="caption">{translate("agents.teams")}</h2>
      <div className="teams" data-testid="list-teams">
        <StartTeamCard onOpen={() => void navigate("/agents/teams/new")} />
        {teams.map((team) => (
          <TeamCard key={team.roomId} team={team} onOpen={() => void navigate(teamPath(team.roomId))} />
        ))}
      </div>
    </section>
  );
}

function AgentsGrid() {
  const navigate = useNavigate();
  // Picks just the list, so that a change of status alone doesn't draw the grid again. An empty
  // list is a valid result here: the hint then stands beside the add button.
  const agents = useMyAgentsStore((state) => state.agents);
  return (
    <section>
      <h2 className="caption">{translate("agents.agentsLabel")}</h2>
      <div className="tiles" data-testid="list-agents">
        <button
          type="button"
          className="agent-tile add"
          title={translate("agents.connectAgent")}
          onClick={() => void navigate("/agents/new")}
          data-testid="button-add-agent"
        >
          <span className="plus">
            <Plus className="icon s24" aria-hidden />
          </span>
          <span className="name cut">{translate("agents.connect")}</span>
        </button>
        {agents.length === 0 && (
          <p className="hint" data-testid="text-agents-empty">
            {translate("agents.emptyHint")}
          </p>
        )}
        {agents.map((agent) => (
          <AgentTile key={agent.userId} agent={agent} onOpen={(userId) => void navigate(agentPath(userId))} />
        ))}
      </div>
    </section>
  );
}
