/*
 * Shows whether an agent can be reached, in small pieces that other parts of its page use too.
 * AgentStateLine picks between them by the kind of the connection: a waiting line before the agent
 * has signed in, otherwise the connection's text. MessageButton stands apart, with its look and
 * busy state decided by the caller.
 */
import { LoaderCircle } from "lucide-react";
import type { ReactNode } from "react";
import { SettingsButton } from "../../app/ui/settings/SettingsButton.tsx";
import { StatusPill } from "../../app/ui/settings/StatusPill.tsx";
import { translate } from "../../text/translate.ts";
import type { AgentConnection } from "../mine/useAgentConnection.ts";

interface AgentStateLineProps {
  connection: AgentConnection;
  /**
   * Shown only while connected; for other kinds it is ignored, even if given.
   */
  computer?: string;
  children: ReactNode;
}

/** In a wide window: whether the agent can be reached, beside the way to its chat. */
export function AgentStateLine({ connection, computer, children }: AgentStateLineProps) {
  return (
    <div className="agent-state">
      {connection.kind === "not-signed-in" ? (
        <ConnectWaiting />
      ) : (
        <p>
          <ConnectionText connection={connection} />
          {connection.kind === "connected" && <span className="wrap-anywhere">{computer}</span>}
        </p>
      )}
      {children}
    </div>
  );
}

/** For an agent that has signed in. */
export function ConnectionText({ connection }: { connection: AgentConnection }) {
  // Only this kind earns the pill; the others are plain text. Both carry the same test ID, so a
  // test finds the status either way.
  if (connection.kind === "connected") {
    return (
      <StatusPill tone="ok" testId="pill-agent-status">
        {connection.text}
      </StatusPill>
    );
  }
  return <span data-testid="pill-agent-status">{connection.text}</span>;
}

export function ConnectWaiting() {
  return (
    <p className="connect-waiting" data-testid="text-connect-waiting">
      <LoaderCircle className="icon s16 spin" aria-hidden />
      {translate("agents.agent.connectWaiting")}
    </p>
  );
}

interface MessageButtonProps {
  /** Before the agent has signed in, nobody would answer. */
  primary: boolean;
  busy: boolean;
  onClick(): void;
}

export function MessageButton({ primary, busy, onClick }: MessageButtonProps) {
  return (
    <SettingsButton
      tone={primary ? "primary" : "secondary"}
      busy={busy}
      onClick={onClick}
      testId="button-message-agent"
    >
      {translate("agents.agent.message")}
    </SettingsButton>
  );
}
