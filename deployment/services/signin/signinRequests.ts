import { randomBytes, randomInt } from "node:crypto";
import { Refusal } from "../refusal.ts";
import type { LoginTokens, SessionCheck } from "./loginTokens.ts";

/** A new device that waits to be let in. */
export interface SigninRequest {
  /** Ends with the agent that it is for: another one could else ask its owner in words of its own, and get the answer. */
  id: string;
  /** Known to the new device only: it proves whose answer this is. */
  secret: string;
  /** An agent's computer is named in its own words: nobody reads them before it is in. */
  deviceName: string;
  caller: string;
  expiresTs: number;
  /** Set when the device asked for a user by name. Ends once they are asked; the device has its number before. */
  asking?: Promise<void>;
  /** Set by then if there is such a user: who may answer, with which number, and where they were asked. */
  asked?: { userId: string; number: number; roomId?: string };
  /** Set while an answer is being carried out: it takes no second one. */
  beingAnswered?: boolean;
  /** Set when the device shows a QR code: whoever scanned it may answer. */
  scan?: string;
  /** Absent until somebody answers. */
  answer?: "denied" | { userId: string; loginToken: string };
}

/** A signed-in device's offer to let a new one in. */
interface SigninOffer {
  id: string;
  userId: string;
  /** Six digits to type on the new device. */
  code: string;
  /** The same, to scan. */
  scan: string;
  expiresTs: number;
  claimedBy?: SigninRequest;
}

export type OfferClaim = { code: string } | { offerId: string; scan: string };

/** How long things wait before they lapse. */
export interface SigninTimes {
  requestMs: number;
  offerMs: number;
  /** Of the log-in token that an allowed request ends with. */
  tokenMs: number;
}

/** Anybody can open a request, so there is a limit. Whoever comes later is refused: nobody can end somebody else's. */
const MOST_OF_ONE = 100;
const MOST_OF_ALL = 10_000;

/** Who waits to be signed in, and who offers it. Kept in memory: what is lost at a restart counts as lapsed. */
export class SigninRequests {
  private readonly requests = new Map<string, SigninRequest>();
  private readonly offers = new Map<string, SigninOffer>();
  private readonly loginTokens: LoginTokens;
  private readonly times: SigninTimes;

  constructor(loginTokens: LoginTokens, times: SigninTimes) {
    this.loginTokens = loginTokens;
    this.times = times;
  }

  open(
    deviceName: string,
    caller: string,
    { agent = "", scan }: { agent?: string; scan?: string } = {},
  ): SigninRequest {
    makeRoom(this.requests, (other) => other.caller === caller);
    const request = {
      id: opaque() + agent,
      secret: opaque(),
      deviceName,
      caller,
      expiresTs: Date.now() + this.times.requestMs,
      scan,
    };
    this.requests.set(request.id, request);
    return request;
  }

  /** A request that can still be answered. */
  unanswered(id: unknown): SigninRequest | undefined {
    const request = typeof id === "string" ? this.requests.get(id) : undefined;
    return request && !request.answer && !request.beingAnswered && request.expiresTs > Date.now() ? request : undefined;
  }

  /** The latest that can still be answered of those that name this user. */
  latestAsked(userId: string): SigninRequest | undefined {
    return [...this.requests.values()].findLast(({ id, asked }) => asked?.userId === userId && this.unanswered(id));
  }

  answer(request: SigninRequest, userId: string, allow: boolean, check?: SessionCheck): void {
    request.answer = allow
      ? { userId, loginToken: this.loginTokens.issue(userId, this.times.tokenMs, check) }
      : "denied";
  }

  /** What the new device hears. An answer is repeated, since a reply can get lost, until its token is used. */
  outcome(id: unknown, secret: unknown): object {
    const request = typeof id === "string" ? this.requests.get(id) : undefined;
    if (!request || request.secret !== secret) return { status: "expired" };
    if (request.answer === "denied") return { status: "denied" };
    if (request.answer) {
      const { userId, loginToken } = request.answer;
      const isValid = this.loginTokens.userOf(loginToken) !== undefined;
      return isValid ? { status: "allowed", user_id: userId, login_token: loginToken } : { status: "expired" };
    }
    return { status: request.beingAnswered || request.expiresTs > Date.now() ? "waiting" : "expired" };
  }

  offer(userId: string): SigninOffer {
    makeRoom(this.offers, (other) => other.userId === userId);
    const codes = new Set([...this.offers.values()].map((offer) => offer.code));
    let code: string;
    do code = String(randomInt(1_000_000)).padStart(6, "0");
    while (codes.has(code));
    const offer = { id: opaque(), userId, code, scan: opaque(), expiresTs: Date.now() + this.times.offerMs };
    this.offers.set(offer.id, offer);
    return offer;
  }

  /** Each offer lets one device ask. */
  claim(claim: OfferClaim, deviceName: string, caller: string): SigninRequest | undefined {
    const offer = [...this.offers.values()].find((candidate) =>
      "code" in claim ? candidate.code === claim.code : candidate.id === claim.offerId && candidate.scan === claim.scan,
    );
    if (!offer || offer.claimedBy || offer.expiresTs <= Date.now()) return undefined;
    offer.claimedBy = this.open(deviceName, caller);
    return offer.claimedBy;
  }

  /** The user's own offer, until it lapses. */
  offerOf(userId: string, id: unknown): SigninOffer | undefined {
    const offer = typeof id === "string" ? this.offers.get(id) : undefined;
    return offer && offer.userId === userId && offer.expiresTs > Date.now() ? offer : undefined;
  }
}

function opaque(): string {
  return randomBytes(18).toString("base64url");
}

/** Refuses a new entry where too many are still needed. */
function makeRoom<Entry extends { id: string; expiresTs: number; answer?: unknown }>(
  entries: Map<string, Entry>,
  isOwn: (entry: Entry) => boolean,
): void {
  const now = Date.now();
  let needed = 0;
  let own = 0;
  let oldestSettled: string | undefined;
  for (const entry of entries.values()) {
    // An answer can come in the last moment, and is to be heard after it.
    if (entry.expiresTs < now - 10 * 60_000) entries.delete(entry.id);
    else if (entry.answer || entry.expiresTs <= now) oldestSettled ??= entry.id;
    else {
      needed += 1;
      if (isOwn(entry)) own += 1;
    }
  }
  if (own >= MOST_OF_ONE || needed >= MOST_OF_ALL) {
    throw new Refusal(429, "M_LIMIT_EXCEEDED", "Too many tries. Wait a minute.");
  }
  if (oldestSettled && entries.size >= 2 * MOST_OF_ALL) entries.delete(oldestSettled);
}
