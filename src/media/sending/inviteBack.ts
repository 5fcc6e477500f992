import { HTTPError, KnownMembership, type MatrixClient } from "matrix-js-sdk";
import { withRateLimitRetry } from "../../app/client/rateLimit.ts";
import { isRefusal } from "../../app/client/sending/isRefusal.ts";
import { SendNotReadyError } from "../../app/client/sending/sendGuard.ts";
import { oneAfterAnother } from "../../app/waiting/oneAfterAnother.ts";
import { pause } from "../../app/waiting/pause.ts";
import type { MessageContent } from "../../model/messages/content/readContent.ts";
import { askReplacementOf, isDeadEnd } from "../../model/rooms/deadEnd.ts";
import { isExpectedIn, isJoined } from "../../model/rooms/findDirectChats.ts";
import { namedPartnerOf } from "../../model/rooms/partnerOf.ts";

const ECHO_LIMIT_MS = 15_000;
const LOOK_EVERY_MS = 100;

/** The chat was replaced, or its other side is gone and can't be invited back: nobody would ever read the message. */
export class NobodyThereError extends Error {
  override name = "NobodyThereError";
  /** "Gone": it isn't tried again by itself. */
  readonly httpStatus = 410;
}

const inTurn = oneAfterAnother();

/**
 * Before a message goes out. Who has left a direct chat, declined to come, or wasn't asked into the one that replaced it, is
 * invited by the first one.
 */
export async function inviteBack(
  client: MatrixClient,
  roomId: string,
  content: MessageContent,
  hadToWait = false,
): Promise<void> {
  const room = client.getRoom(roomId);
  // The sync that tells of it may still be on its way when the line is back.
  if ((room && isDeadEnd(room)) || (hadToWait && (await askReplacementOf(client, roomId))))
    throw new NobodyThereError("The chat goes on in another one");
  const partner = room && namedPartnerOf(room);
  // Nobody is called back for a corrected word.
  if (!partner || !isJoined(room) || content["m.relates_to"]?.rel_type === "m.replace") return;
  await inTurn(roomId, async () => {
    if (room.getInvitedAndJoinedMemberCount() > 1) return;
    if (!room.getMember(partner)) await room.loadMembersIfNeeded();
    const member = room.getMember(partner);
    if (isExpectedIn(room, partner)) return;
    // Whoever was removed or blocked stays so until the user says otherwise.
    const hasLeft = member?.membership === KnownMembership.Leave && member.events.member?.getSender() === partner;
    if ((member && !hasLeft) || client.isUserIgnored(partner))
      throw new NobodyThereError("They were removed or blocked");
    if (await isDeleted(client, partner)) throw new NobodyThereError("Their account is gone");
    try {
      await withRateLimitRetry(() => client.invite(roomId, partner));
    } catch (error) {
      throw isRefusal(error) ? new NobodyThereError("They can't be invited", { cause: error }) : error;
    }
    // The message's key goes to those whom the client knows to be invited.
    for (const end = Date.now() + ECHO_LIMIT_MS; !isExpectedIn(room, partner); await pause(LOOK_EVERY_MS)) {
      if (Date.now() > end) throw new SendNotReadyError();
    }
  });
}

/** The server invites deleted accounts too. They have no profile any more. */
async function isDeleted(client: MatrixClient, userId: string): Promise<boolean> {
  try {
    await client.getProfileInfo(userId);
    return false;
  } catch (error) {
    return error instanceof HTTPError && error.httpStatus === 404 && isRefusal(error);
  }
}
