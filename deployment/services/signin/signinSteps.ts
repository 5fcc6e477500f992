import type { HomeserverAccess } from "../../homeserver/callHomeserver.ts";
import { MatrixError } from "../../homeserver/matrixError.ts";
import { accountName, findAccount, findByEmail, signinMethods } from "../accounts.ts";
import { personOfRequest } from "../agents/personOfRequest.ts";
import { type ServiceStep, text } from "../answerStep.ts";
import { attemptLimit } from "../attemptLimit.ts";
import { sendToRoom } from "../sendToRoom.ts";
import { drawNumber, lapsed, question, SIGNIN_RESULT, ticket, wrongNumber } from "./askByNumber.ts";
import type { LoginTokens } from "./loginTokens.ts";
import { type OfferClaim, type SigninRequest, SigninRequests, type SigninTimes } from "./signinRequests.ts";
import { systemRoomOf } from "./systemRoom.ts";

const CLAIMS_PER_CALLER_AND_MINUTE = 10;
const CLAIMS_PER_MINUTE = 30;
const REQUESTS_PER_USER_AND_MINUTE = 10;

/** The steps by which a signed-in device lets a new one in. */
export function signinSteps(
  homeserver: HomeserverAccess,
  loginTokens: LoginTokens,
  times: SigninTimes,
): Record<string, ServiceStep> {
  const requests = new SigninRequests(loginTokens, times);
  // Six digits are few enough to try them all.
  const countOwnClaim = attemptLimit(CLAIMS_PER_CALLER_AND_MINUTE);
  const countClaim = attemptLimit(CLAIMS_PER_MINUTE);
  const countRequest = attemptLimit(REQUESTS_PER_USER_AND_MINUTE);

  /** Puts the question before the user's signed-in devices. */
  async function askUser(request: SigninRequest, userId: string, number: number): Promise<void> {
    const roomId = await systemRoomOf(homeserver, userId);
    request.asked = { userId, number, roomId };
    const body = `${request.deviceName || "A new device"} wants to sign in to your account.`;
    await sendToRoom(homeserver, roomId, "m.room.message", question(request, number, body));
  }

  async function answerByNumber(request: SigninRequest, userId: string, allow: boolean, number: unknown) {
    const isRight = number === request.asked?.number;
    requests.answer(request, userId, allow && isRight);
    const roomId = request.asked?.roomId;
    if (roomId) {
      // The answer stands whatever becomes of this, and the user's other devices drop the question when it lapses.
      await sendToRoom(homeserver, roomId, SIGNIN_RESULT, { id: request.id }).catch((error: unknown) =>
        console.error(`The end of a sign-in of ${userId} wasn't posted: ${error}`),
      );
    }
    if (allow && !isRight) throw wrongNumber();
  }

  return {
    async methods({ email }) {
      const userId = await findByEmail(homeserver, text(email));
      return { methods: userId ? await signinMethods(homeserver, userId) : [] };
    },

    // Answers for a name that nobody has like for any other, so that it doesn't tell who has an account.
    async request({ user, device_name }, _, caller) {
      const number = drawNumber();
      countRequest(accountName(text(user)));
      const userId = await findAccount(homeserver, text(user));
      const request = requests.open(text(device_name), caller, { asked: { userId, number } });
      if (userId) await askUser(request, userId, number);
      return { ...ticket(request), number };
    },

    async scan({ device_name }, _, caller) {
      const request = requests.open(text(device_name), caller, { scan: crypto.randomUUID() });
      return { ...ticket(request), scan: request.scan };
    },

    async claim(body, _, caller) {
      const claim = readClaim(body);
      countOwnClaim(caller);
      if ("code" in claim) countClaim("all");
      const request = requests.claim(claim, text(body.device_name), caller);
      if (!request) {
        throw new MatrixError(404, "M_NOT_FOUND", "That code was already used or has expired.");
      }
      return ticket(request);
    },

    wait: async ({ request_id, secret }) => requests.outcome(request_id, secret),

    async offer(_, authorization) {
      const { id, code, scan, expiresTs } = requests.offer(await personOfRequest(homeserver, authorization));
      return { offer_id: id, code, scan, expires_ts: expiresTs };
    },

    async offered({ offer_id }, authorization) {
      const offer = requests.offerOf(await personOfRequest(homeserver, authorization), offer_id);
      if (!offer) return { status: "expired" };
      return offer.claimedBy ? { status: "claimed", device_name: offer.claimedBy.deviceName } : { status: "open" };
    },

    async decide({ offer_id, allow }, authorization) {
      const userId = await personOfRequest(homeserver, authorization);
      const request = requests.unanswered(requests.offerOf(userId, offer_id)?.claimedBy?.id);
      if (!request) throw lapsed();
      requests.answer(request, userId, allow === true);
      return {};
    },

    async look({ request_id, scan }, authorization) {
      await personOfRequest(homeserver, authorization);
      const request = requests.unanswered(request_id);
      if (!request?.scan || request.scan !== scan) throw lapsed();
      return { device_name: request.deviceName };
    },

    async answer({ request_id, allow, number, scan }, authorization) {
      const userId = await personOfRequest(homeserver, authorization);
      const request = requests.unanswered(request_id);
      if (request?.asked?.userId === userId) {
        await answerByNumber(request, userId, allow === true, number);
      } else if (request?.scan && request.scan === scan) {
        requests.answer(request, userId, allow === true);
      } else {
        throw lapsed();
      }
      return {};
    },
  };
}

function readClaim({ code, offer_id, scan }: Record<string, unknown>): OfferClaim {
  return typeof code === "string" ? { code } : { offerId: text(offer_id), scan: text(scan) };
}
