/*
 * Builds the table of steps that take a request in `SigninRequests` from opened to answered. A
 * device without a session opens one by naming a user, by showing something to scan or by claiming
 * an offer, then polls `wait` with the secret from its ticket. Somebody with a session answers
 * through `decide` or `answer`, which first resolve the authorization to a user. Limits and quiet
 * times live in the closure: all calls to one table share them, and another table starts with its
 * own.
 */
import type { HomeserverAccess } from "../../homeserver/callHomeserver.ts";
import { MatrixError } from "../../homeserver/matrixError.ts";
import { findAccount, findByEmail, signinMethods } from "../accounts.ts";
import { personOfRequest } from "../agents/personOfRequest.ts";
import { type ServiceStep, text } from "../answerStep.ts";
import { attemptLimit } from "../attemptLimit.ts";
import { sendToRoom } from "../sendToRoom.ts";
import { drawNumber, lapsed, question, questionLimit, SIGNIN_RESULT, ticket, wrongNumber } from "./askByNumber.ts";
import { knownDeviceName } from "./knownDeviceName.ts";
import type { SessionCheck } from "./loginTokens.ts";
import type { OfferClaim, SigninRequest, SigninRequests } from "./signinRequests.ts";
import { systemRoomOf } from "./systemRoom.ts";
import { untilLockedOut } from "./untilLockedOut.ts";

export const SIGNIN_PREFIX = "/_synapse/client/wyndlark/signin/v1/";

/** Of each step that needs no session. */
const CALLS_PER_CALLER_AND_MINUTE = 30;
/**
 * Claims of others weigh a sixtieth each: somebody with five of their own is refused once others
 * have made 30, as 5/10 + 30/60 is 1.
 */
const CLAIMS_PER_CALLER_AND_MINUTE = 10;
const CLAIMS_PER_MINUTE = 60;
const QUIET_MS = 5 * 60_000;

/** The steps by which a signed-in device lets a new one in. */
export function signinSteps(homeserver: HomeserverAccess, requests: SigninRequests): Record<string, ServiceStep> {
  // The keys name the step as well as the caller, so calls to `methods` leave the same caller's 30
  // for `request` untouched.
  const countCall = attemptLimit(CALLS_PER_CALLER_AND_MINUTE);
  // Six digits are few enough to try them all.
  const countClaim = attemptLimit(CLAIMS_PER_CALLER_AND_MINUTE, CLAIMS_PER_MINUTE);
  const countQuestion = questionLimit();
  /** Until when those aren't asked again who said that it wasn't them. */
  const quietUntil = new Map<string, number>();

  /**
   * Puts the question before the signed-in devices of whom a name means. What is refused here is refused in silence: an
   * account can have several names, and nobody is to learn which belong together.
   */
  async function askOwner(request: SigninRequest, name: string, number: number): Promise<void> {
    const userId = await findAccount(homeserver, name);
    if (!userId || (quietUntil.get(userId) ?? 0) > Date.now()) return;
    try {
      // Counted for the account that was found, not for the name that was typed, so all names of
      // one account share one allowance.
      countQuestion(userId, request.caller);
    } catch {
      // `asked` stays unset, so the device hears "waiting" until the request lapses, just as for a
      // name that nobody has.
      return;
    }
    const roomId = await systemRoomOf(homeserver, userId);
    // From here on `latestAsked` finds the request, even while the message is still on its way.
    request.asked = { userId, number, roomId };
    const body = `${request.deviceName || "A new device"} wants to sign in to your account.`;
    await sendToRoom(homeserver, roomId, "m.room.message", question(request, number, body, request.deviceName));
  }

  // Settles the request with the first answer, right or wrong, so nobody can try the three choices
  // in turn. If 55 was drawn and 42 is tapped, the device hears "denied" and the one who tapped
  // gets an error.
  async function answerByNumber(
    request: SigninRequest,
    userId: string,
    allow: boolean,
    number: unknown,
    check: SessionCheck,
  ) {
    const isRight = number === request.asked?.number;
    requests.answer(request, userId, allow && isRight, check);
    // Only an outright no brings quiet. A wrong number denies this request, but the next one is
    // put to the user as usual.
    if (!allow) quietUntil.set(userId, Date.now() + QUIET_MS);
    const roomId = request.asked?.roomId;
    if (roomId) {
      // The answer stands whatever becomes of this, and the user's other devices drop the question when it lapses.
      await sendToRoom(homeserver, roomId, SIGNIN_RESULT, { id: request.id }).catch((error: unknown) =>
        console.error(`The end of a sign-in of ${userId} wasn't posted: ${error}`),
      );
    }
    // Thrown last, so that the end of the request is posted after a wrong number too.
    if (allow && !isRight) throw wrongNumber();
  }

  return {
    async methods({ email }, _, caller) {
      countCall(`methods ${caller}`);
      const userId = await findByEmail(homeserver, text(email));
      return { methods: userId ? await signinMethods(homeserver, userId) : [] };
    },

    // Answers for a name that nobody has like for any other, and as soon, so that it doesn't tell who has an account.
    async request({ user, device_name }, _, caller) {
      countCall(`request ${caller}`);
      const number = drawNumber();
      const request = requests.open(knownDeviceName(device_name), caller);
      // Not awaited: the reply must not depend on how long the search takes. The promise is kept
      // for `answer` to wait for, and since failures are caught here, waiting for it doesn't
      // throw.
      request.asking = askOwner(request, text(user), number).catch((error: unknown) => {
        console.error(`The question for a sign-in wasn't posted: ${error}`);
        // Makes the next `wait` say "expired", where the device would else wait out the full time
        // for a question that nobody got.
        request.expiresTs = 0;
      });
      return { ...ticket(request), number };
    },

    async scan({ device_name }, _, caller) {
      countCall(`scan ${caller}`);
      const request = requests.open(knownDeviceName(device_name), caller, { scan: crypto.randomUUID() });
      return { ...ticket(request), scan: request.scan };
    },

    async claim(body, _, caller) {
      const claim = readClaim(body);
      // All callers share one key, since a guess could hit anybody's offer. Claims by link aren't
      // counted: they need two random values of 18 bytes each.
      if ("code" in claim) countClaim("codes", caller);
      const request = requests.claim(claim, knownDeviceName(body.device_name), caller);
      if (!request) {
        throw new MatrixError(404, "M_NOT_FOUND", "That code was already used or has expired.");
      }
      return ticket(request);
    },

    // Needs no session: the secret proves whose request it is, and a wrong one gets the same reply
    // as an unknown id.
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
      const check = await untilLockedOut(homeserver, userId, authorization);
      // Looked up after the last `await`, so that nothing comes between this and `answer`: of two
      // decisions at the same time, the second finds no request. An offer that is unclaimed,
      // lapsed or somebody else's ends in `lapsed` too.
      const request = requests.unanswered(requests.offerOf(userId, offer_id)?.claimedBy?.id);
      if (!request) throw lapsed();
      requests.answer(request, userId, allow === true, check);
      return {};
    },

    async look({ request_id, scan }, authorization) {
      await personOfRequest(homeserver, authorization);
      const request = requests.unanswered(request_id);
      // The first test matters for requests without a scan text: a body that leaves out `scan`
      // would else match them, as both are undefined.
      if (!request?.scan || request.scan !== scan) throw lapsed();
      return { device_name: request.deviceName };
    },

    async answer({ request_id, allow, number, scan }, authorization) {
      const userId = await personOfRequest(homeserver, authorization);
      const check = await untilLockedOut(homeserver, userId, authorization);
      // The device has its number before the owner is found, so `asked` may not be set yet. The
      // request is looked up again afterwards, because it can lapse or be answered in the
      // meantime.
      await requests.unanswered(request_id)?.asking;
      const request = requests.unanswered(request_id);
      if (request?.asked?.userId === userId) {
        await answerByNumber(request, userId, allow === true, number, check);
      } else if (request?.scan && request.scan === scan) {
        // No number to compare here: knowing the scanned text is the proof, and the device is
        // signed in as whoever presents it.
        requests.answer(request, userId, allow === true, check);
      } else {
        throw lapsed();
      }
      return {};
    },
  };
}

function readClaim({ code, offer_id, scan }: Record<string, unknown>): OfferClaim {
  // Codes are compared as text, with their leading zeros. One that is sent as a number is read as
  // a claim by link.
  return typeof code === "string" ? { code } : { offerId: text(offer_id), scan: text(scan) };
}
