import { EventType, type IEvent, KnownMembership, type MatrixClient, type MatrixEvent } from "matrix-js-sdk";
import type { CryptoApi } from "matrix-js-sdk/lib/crypto-api/index.js";
import type { CryptoBackend } from "matrix-js-sdk/lib/common-crypto/CryptoBackend.js";
import { fetchStateEvent } from "../../app/client/fetchStateEvent.ts";

/** All counted from the first attempt: the inviter's keys can come minutes after the invitation. */
const EARLIER_MESSAGES_RETRY_DELAYS_MS = [3000, 8000, 15_000, 30_000, 60_000, 120_000, 300_000];

const earlierMessagesRequested = new Set<string>();

/** For a chat that shows messages from before the user joined and can't read them. */
export function fetchEarlierMessagesOnce(client: MatrixClient, roomId: string): void {
  const request = `${client.getUserId()} ${roomId}`;
  if (earlierMessagesRequested.has(request)) return;
  earlierMessagesRequested.add(request);
  void takeEarlierMessagesFromInviter(client, roomId);
}

/** Takes the keys of the earlier messages that came with the invitation. Never fails. */
export async function takeEarlierMessagesFromInviter(
  client: MatrixClient,
  roomId: string,
  ownMemberEvent?: MatrixEvent,
): Promise<void> {
  const me = client.getSafeUserId();
  const inviter = inviterFromMemberEvent(ownMemberEvent?.event, me) ?? (await fetchInviter(client, roomId, me));
  if (!inviter) return;
  await takeKeys(client, roomId, inviter);
  for (const delay of EARLIER_MESSAGES_RETRY_DELAYS_MS) setTimeout(() => void takeKeys(client, roomId, inviter), delay);
}

/** From the invitation itself, or from the join that replaced it. */
function inviterFromMemberEvent(event: Partial<IEvent> | undefined, me: string): string | undefined {
  let inviter: unknown;
  if (event?.content?.membership === KnownMembership.Invite) inviter = event.sender;
  else if (event?.unsigned?.prev_content?.membership === KnownMembership.Invite) inviter = event.unsigned.prev_sender;
  return typeof inviter === "string" && inviter !== me ? inviter : undefined;
}

function fetchInviter(client: MatrixClient, roomId: string, me: string): Promise<string | undefined> {
  return fetchStateEvent(client, roomId, EventType.RoomMember, me).then(
    (event) => inviterFromMemberEvent(event, me),
    () => undefined,
  );
}

async function takeKeys(client: MatrixClient, roomId: string, inviter: string): Promise<void> {
  const crypto = client.getCrypto();
  if (!client.clientRunning || !crypto || !takesKeyBundles(crypto)) return;
  try {
    await crypto.maybeAcceptKeyBundle(roomId, inviter);
  } catch (error) {
    // The next attempt is due anyway.
    console.warn("[earlierMessages] Couldn't take the earlier messages:", error);
    return;
  }
  const events = client.getRoom(roomId)?.getLiveTimeline().getEvents() ?? [];
  for (const event of events.filter((event) => event.isDecryptionFailure())) {
    await event.attemptDecryption(crypto, { isRetry: true }).catch(() => undefined);
  }
}

/** The SDK's public type leaves this part of its crypto object out. */
function takesKeyBundles(crypto: CryptoApi): crypto is CryptoBackend {
  return "maybeAcceptKeyBundle" in crypto;
}
