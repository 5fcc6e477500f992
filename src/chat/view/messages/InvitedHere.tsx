import { Mail } from "lucide-react";
import { EmptyState } from "../../../app/ui/EmptyState.tsx";
import { type IncomingInvite, useInvitesStore } from "../../../model/rooms/invitesStore.ts";
import { useInviteWords } from "../../../rooms/invitations/useInviteWords.ts";

/** In place of the messages, which the server keeps to those who have joined. */
export function InvitedHere({ roomId }: { roomId: string }) {
  const invite = useInvitesStore((state) => state.incomingInvites[roomId]);
  return invite ? <Invitation invite={invite} /> : null;
}

function Invitation({ invite }: { invite: IncomingInvite }) {
  const { roomName, line } = useInviteWords(invite);
  return <EmptyState icon={Mail} title={roomName} description={line} />;
}
