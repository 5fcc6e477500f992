/*
 * Takes requests and offers through their lives against a real `LoginTokens`, since whether an
 * allowed answer is still repeated depends on its token. Fake timers stand in for the clock that
 * both classes read, so time moves only where a test advances it, and everything opened between
 * two advances lapses at the same moment.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { LoginTokens } from "./loginTokens.ts";
import { SigninRequests } from "./signinRequests.ts";

const MINUTE = 60_000;
const ALICE = "@alice:localhost";
const HOME = "127.0.0.1";
const AFAR = "127.0.0.2";

describe("sign-in requests", () => {
  let tokens: LoginTokens;
  let requests: SigninRequests;

  beforeEach(() => {
    vi.useFakeTimers();
    tokens = new LoginTokens();
    requests = new SigninRequests(tokens, { requestMs: 5 * MINUTE, offerMs: 10 * MINUTE, tokenMs: MINUTE / 2 });
  });
  afterEach(() => vi.useRealTimers());

  it("repeats an allowed answer until its token is used", async () => {
    const { id, secret } = requests.open("Laptop", HOME);
    expect(requests.outcome(id, secret)).toEqual({ status: "waiting" });
    requests.answer(requests.unanswered(id)!, ALICE, true);

    const allowed = requests.outcome(id, secret);
    expect(allowed).toMatchObject({ status: "allowed", user_id: ALICE });
    expect(requests.outcome(id, secret)).toEqual(allowed);
    expect(requests.unanswered(id)).toBeUndefined();

    const token = (allowed as { login_token: string }).login_token;
    // Work that fails puts the token back, so the device can still hear its answer and try again.
    // Only the successful `spend` below ends it.
    await expect(tokens.spend(token, () => Promise.reject(new Error("no homeserver")))).rejects.toThrow();
    expect(requests.outcome(id, secret)).toEqual(allowed);
    await tokens.spend(token, () => Promise.resolve());
    expect(requests.outcome(id, secret)).toEqual({ status: "expired" });
  });

  it("says that lapsed and unknown requests have expired, so that nobody waits for ever", () => {
    const { id, secret } = requests.open("Laptop", HOME);
    expect(requests.outcome(id, "guessed")).toEqual({ status: "expired" });
    expect(requests.outcome("unknown", secret)).toEqual({ status: "expired" });
    // Lands exactly on `expiresTs`. A request has to end later than now to count, so it has lapsed
    // at this moment already.
    vi.advanceTimersByTime(5 * MINUTE);
    expect(requests.unanswered(id)).toBeUndefined();
    expect(requests.outcome(id, secret)).toEqual({ status: "expired" });
  });

  it("refuses a flood, which ends nobody's request, and makes room for others once those are settled", () => {
    const waiting = requests.open("Laptop", HOME);
    const own = Array.from({ length: 100 }, () => requests.open("Thief", AFAR));
    expect(() => requests.open("Thief", AFAR)).toThrow("Too many tries");
    // A denied request is settled and no longer counts against its caller: 99 are left, and one
    // more fits.
    requests.answer(own[0]!, ALICE, false);
    requests.open("Thief", AFAR);

    // One request of the first caller, 100 of the second and these 9899, each from a caller of its
    // own, make the 10,000 that may wait in all. Each opening walks through all that is held, some
    // fifty million entries in sum, so the test has a longer timeout.
    for (let caller = 0; caller < 9899; caller++) requests.open("Thief", String(caller));
    expect(() => requests.open("Laptop", "newcomer")).toThrow("Too many tries");
    expect(requests.unanswered(waiting.id)).toBeDefined();
    // The lapsed requests are still held, as they are dropped only ten minutes after their end,
    // but they no longer count as needed.
    vi.advanceTimersByTime(5 * MINUTE);
    expect(requests.open("Laptop", "newcomer")).toBeDefined();
  }, 30_000);

  it("lets one device claim an offer, by its code or by its link", () => {
    const byCode = requests.offer(ALICE);
    expect(byCode.code).toMatch(/^\d{6}$/);
    expect(requests.claim({ code: byCode.code }, "Laptop", HOME)).toBeDefined();
    expect(requests.claim({ code: byCode.code }, "Thief", AFAR)).toBeUndefined();
    // Code and link lead to the same offer, so claiming it by one uses up the other.
    expect(requests.claim({ offerId: byCode.id, scan: byCode.scan }, "Thief", AFAR)).toBeUndefined();

    const byLink = requests.offer(ALICE);
    // The scanned text of another offer doesn't do, even a genuine one: id and text have to belong
    // together.
    expect(requests.claim({ offerId: byLink.id, scan: byCode.scan }, "Thief", AFAR)).toBeUndefined();
    expect(requests.claim({ offerId: byLink.id, scan: byLink.scan }, "Laptop", HOME)).toBeDefined();
    expect(requests.offerOf(ALICE, byLink.id)?.claimedBy?.deviceName).toBe("Laptop");
    expect(requests.offerOf("@mallory:localhost", byLink.id)).toBeUndefined();

    const late = requests.offer(ALICE);
    vi.advanceTimersByTime(10 * MINUTE);
    expect(requests.claim({ code: late.code }, "Laptop", HOME)).toBeUndefined();
  });
});
