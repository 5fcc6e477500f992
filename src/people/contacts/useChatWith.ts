import { nextClient } from "../../app/client/sending/clientFor.ts";
import { useAttempt } from "../../app/waiting/useAttempt.ts";
import { useLatest } from "../../app/waiting/useLatest.ts";
import type { ContactEntry } from "../../model/people/contactEntry.ts";
import { createDMRoom } from "../../rooms/direct/createDMRoom.ts";

interface Outcomes {
  onExisting(roomId: string): void;
  onInvited?(roomId: string): void;
}

/** Finds the direct chat with somebody, or invites them to one. A view that has closed meanwhile hears nothing of it. */
export function useChatWith({ userId, displayName, avatarUrl }: ContactEntry, logTag: string) {
  const { busy, error, attempt } = useAttempt(logTag);
  const runs = useLatest();

  async function reach({ onExisting, onInvited }: Outcomes): Promise<void> {
    const isLatest = runs.begin();
    const { roomId, wasExisting } = await createDMRoom({ client: await nextClient(), userId, displayName, avatarUrl });
    if (isLatest()) (wasExisting ? onExisting : onInvited)?.(roomId);
  }
  return { busy, error, start: (outcomes: Outcomes, failure = "") => void attempt(() => reach(outcomes), failure) };
}
