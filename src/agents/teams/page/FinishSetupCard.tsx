/*
 * Shows how far the set-up of a team has come, with a button to go on with it. The progress is
 * worked out at each render from the user's agents and the room's members and isn't stored.
 */
import { KnownMembership } from "matrix-js-sdk";
import { SettingsButton } from "../../../app/ui/settings/SettingsButton.tsx";
import { useMyAgentsStore } from "../../../model/agents/myAgentsStore.ts";
import { useRoomMembers } from "../../../model/people/useRoomMembers.ts";
import { translate } from "../../../text/translate.ts";

interface FinishSetupCardProps {
  roomId: string;
  /** The team's agents, by user ID. */
  agents: readonly string[];
  onContinue(): void;
}

/** For a team whose set-up was left half-way. */
export function FinishSetupCard({ roomId, agents, onContinue }: FinishSetupCardProps) {
  const mine = useMyAgentsStore((state) => state.agents);
  const members = useRoomMembers(roomId);
  // Being signed in isn't enough: the agent must also have joined the room, so one that is only
  // invited doesn't count yet. With three agents, one of them just invited, the progress is 2 of
  // 3.
  const isConnected = (userId: string) =>
    mine.some((agent) => agent.userId === userId && agent.signedIn) &&
    members.some((member) => member.userId === userId && member.membership === KnownMembership.Join);
  const progress = { connected: agents.filter(isConnected).length, count: agents.length };
  return (
    <section className="finish-setup">
      <h2>{translate("agents.finishSettingUp")}</h2>
      <p>{translate("agents.team.setupProgress", progress)}</p>
      <SettingsButton onClick={onContinue}>{translate("agents.team.continue")}</SettingsButton>
    </section>
  );
}
