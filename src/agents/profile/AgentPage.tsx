/*
 * Finds the agent named in the address among the user's own and shows its details, or else a
 * spinner, an error or a not-found note. The list comes from a shared store, which is loaded here
 * if nobody has done so yet. While a signed-in agent has no backup, the list is loaded again at
 * intervals.
 */
import { Bot } from "lucide-react";
import { useEffect, useState } from "react";
import { useNavigate, useParams } from "react-router";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { EmptyState } from "../../app/ui/EmptyState.tsx";
import { AgentsPageFrame } from "../../app/ui/settings/AgentsPageFrame.tsx";
import { PageSpinner } from "../../app/ui/settings/PageSpinner.tsx";
import { type MyAgentsState, useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";
import { translate } from "../../text/translate.ts";
import { AgentsNotLoaded } from "../home/AgentsNotLoaded.tsx";
import { AgentDetails } from "./AgentDetails.tsx";

/** One of the user's agents. */
export function AgentPage() {
  const { userId = "" } = useParams();
  // The key gives each agent a fresh page, so neither the deleted flag nor an unsaved form carries
  // over to the next.
  return <PageOfAgent key={userId} userId={userId} />;
}

function PageOfAgent({ userId }: { userId: string }) {
  const navigate = useNavigate();
  const agent = useMyAgentsStore((state) => state.agents.find((mine) => mine.userId === userId));
  const status = useMyAgentsStore((state) => state.status);
  const [deleted, setDeleted] = useState(false);
  useLoadedAgents(Boolean(agent?.signedIn && !agent.backup));

  const leave = () => void navigate("/agents");
  // The flag is set before the agent leaves the store. Without it the page would say that the
  // agent can't be found until the navigation is through.
  function onDeleted(): void {
    setDeleted(true);
    useMyAgentsStore.getState().remove(userId);
    leave();
  }

  // Comes before any look at the status, so a reload, even a failed one, doesn't take the form
  // away while the agent is still listed.
  if (agent) return <AgentDetails agent={agent} onLeave={leave} onDeleted={onDeleted} />;
  return (
    <AgentsPageFrame back={translate("agents.title")} onBack={leave} testId="agent-page">
      {/* Deleted a moment ago: the agents' home is on its way. */}
      {!deleted && <NoAgent status={status} />}
    </AgentsPageFrame>
  );
}

function NoAgent({ status }: Pick<MyAgentsState, "status">) {
  // Idle counts as loading, because the first render comes before the effect that starts the load.
  if (status === "idle" || status === "loading") return <PageSpinner />;
  // Without a list, nobody can say whose the agent is.
  if (status === "error") return <AgentsNotLoaded />;
  return (
    <EmptyState
      icon={Bot}
      title={translate("agents.agent.notFound.title")}
      description={translate("agents.agent.notFound.body")}
    />
  );
}

const RELOAD_MS = 10_000;

/** An agent sets up its backup a while after it has signed in, and no event tells. */
function useLoadedAgents(waitingForBackup: boolean): void {
  const clientReady = useSessionStore((state) => state.clientReady);
  const load = useMyAgentsStore((state) => state.load);
  // The status is read inside the effect and is no dependency, so a load that fails doesn't set
  // off another one here.
  useEffect(() => {
    if (clientReady && useMyAgentsStore.getState().status === "idle") void load();
  }, [clientReady, load]);
  // Ends as soon as a load brings the backup, or when the page is left. The first reload comes
  // after one full interval.
  useEffect(() => {
    if (!waitingForBackup) return undefined;
    const timer = setInterval(() => void load(), RELOAD_MS);
    return () => clearInterval(timer);
  }, [waitingForBackup, load]);
}
