/*
 * Tells the user that the agents couldn't be loaded and offers two ways to another try: the
 * button, and a callback registered with onLineBack.
 */
import { CloudOff } from "lucide-react";
import { useEffect } from "react";
import { onLineBack } from "../../app/client/onLineBack.ts";
import { EmptyState } from "../../app/ui/EmptyState.tsx";
import { useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";
import { translate } from "../../text/translate.ts";

/** Stands where the user's agents would, with another try. */
export function AgentsNotLoaded() {
  const load = useMyAgentsStore((state) => state.load);
  // What onLineBack returns becomes the effect's cleanup. AgentsHome takes this component away
  // once the status is no longer "error", and the cleanup runs then.
  useEffect(() => onLineBack(() => void load()), [load]);
  return (
    <EmptyState
      icon={CloudOff}
      title={translate("agents.loadFailed.title")}
      description={translate("agents.loadFailed.body")}
      action={{ label: translate("common.tryAgain"), onClick: () => void load(), testId: "button-agents-retry" }}
    />
  );
}
