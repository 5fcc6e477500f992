/*
 * Lists up to three rows about where an agent runs: its status, its backup and the way to move it.
 * The first depends on the layout, the others on the agent's own flags. The move row only sets a
 * flag here, which opens MoveDialog; the dialog clears it again through onClose.
 */
import { useState } from "react";
import { CardGroup, SectionCaption, SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import { StatusPill } from "../../app/ui/settings/StatusPill.tsx";
import { useIsMobileLayout } from "../../app/ui/useIsMobileLayout.ts";
import type { MyAgent } from "../../model/agents/myAgentsStore.ts";
import { translate } from "../../text/translate.ts";
import type { AgentConnection } from "../mine/useAgentConnection.ts";
import { ConnectionText } from "./AgentStateLine.tsx";
import { MoveDialog } from "./MoveDialog.tsx";

interface ConnectionRowsProps {
  agent: MyAgent;
  connection: AgentConnection;
}

/** What is known of the computer that an agent runs on, and the way to another. */
export function ConnectionRows({ agent, connection }: ConnectionRowsProps) {
  const phone = useIsMobileLayout();
  const [moving, setMoving] = useState(false);
  // Without this, a wide window would show a caption above an empty group, since none of the three
  // rows applies. An agent that isn't signed in but has a backup still gets the section, there
  // with just the backup row. The check comes after the hooks because React needs them called in
  // the same order on every render.
  if (!phone && !agent.signedIn && !agent.backup) return null;
  return (
    <>
      <SectionCaption className="mx-0">{translate("agents.agent.connection")}</SectionCaption>
      <CardGroup>
        {phone && (
          <SettingsRow
            label={translate("agents.agent.status")}
            sub={connection.kind === "connected" && agent.computer}
            trailing={
              connection.kind === "not-signed-in" ? (
                <StatusPill tone="warn">{translate("agents.agent.notSignedIn")}</StatusPill>
              ) : (
                <ConnectionText connection={connection} />
              )
            }
          />
        )}
        {agent.backup && (
          <SettingsRow
            label={translate("agents.agent.backup")}
            sub={translate("agents.agent.backupHint")}
            trailing={
              <StatusPill tone="ok" testId="pill-agent-backup">
                {translate("agents.agent.backupOn")}
              </StatusPill>
            }
          />
        )}
        {agent.signedIn && (
          <SettingsRow
            label={translate("agents.agent.move")}
            sub={translate("agents.agent.moveHint")}
            onClick={() => setMoving(true)}
            testId="button-move-agent"
          />
        )}
      </CardGroup>
      <MoveDialog agent={agent} open={moving} onClose={() => setMoving(false)} />
    </>
  );
}
