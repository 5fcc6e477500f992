/*
 * Plays whole sign-ups through `registerAccount` against a small homeserver that replaces `fetch`.
 * Each test names the stages the server demands, may queue faults or hold back the e-mail
 * confirmation, and then reads from the recorded attempts what the client sent and in which order.
 * Time is faked, so the waits between polls pass only when a test advances the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { registerAccount } from "./register.ts";

interface Attempt {
  username: string;
  auth?: { type: string; session: string; token?: string; threepid_creds?: { sid: string } };
}

/** A homeserver as far as a sign-up needs one: every flow step must be answered within one session. */
class SignupServer {
  attempts: Attempt[] = [];
  sendAttempts: number[] = [];
  emailConfirmed = false;
  /** What the latest mail is known by. */
  sid = "mail";
  /** Answers of the next requests in place of the server's own; with nothing, the server answers. */
  faults: ((() => Response) | undefined)[] = [];
  /**
   * Lives as long as the server object, so a second sign-up against the same server finds the
   * earlier steps done.
   */
  private completed: string[] = [];
  private readonly stages: string[];

  constructor(stages: string[]) {
    this.stages = stages;
    vi.stubGlobal("fetch", async (url: URL, { body }: { body: string }) => this.answer(url.pathname, JSON.parse(body)));
  }

  private answer(path: string, body: Attempt & { send_attempt: number }): Response {
    if (path.endsWith("/email/requestToken")) {
      this.sendAttempts.push(body.send_attempt);
      return Response.json({ sid: this.sid });
    }
    this.attempts.push(body);
    // Each request uses up one entry, and an undefined one lets the server answer normally. The
    // attempt is recorded before this, so a request that fails still counts, but its stage isn't
    // completed.
    const fault = this.faults.shift();
    if (fault) return fault();
    if (body.auth) {
      const refusal = this.refuse(body.auth);
      if (refusal) return this.demand(refusal);
      this.completed.push(body.auth.type);
    }
    if (this.stages.some((stage) => !this.completed.includes(stage))) return this.demand();
    return Response.json({ user_id: `@${body.username}:hs`, access_token: "token", device_id: "DEVICE" });
  }

  private refuse(auth: NonNullable<Attempt["auth"]>): string | undefined {
    if (auth.type === "m.login.email.identity") return this.emailConfirmed ? undefined : "M_UNAUTHORIZED";
    return auth.type === "m.login.registration_token" && auth.token !== "invite" ? "M_UNAUTHORIZED" : undefined;
  }

  private demand(errcode?: string): Response {
    // The first way holds a step the client doesn't know, so each sign-up here also shows that
    // `nextStage` passes over it.
    const flows = [{ stages: ["m.login.recaptcha"] }, { stages: this.stages }];
    return Response.json({ session: "s", flows, completed: this.completed, errcode }, { status: 401 });
  }
}

const register = (token = "invite", signal = new AbortController().signal, onWaiting = vi.fn()) =>
  registerAccount("https://hs", "alice", "secret", undefined, token, { email: "a@hs", signal, onWaiting });

beforeEach(() => {
  vi.useFakeTimers();
  sessionStorage.clear();
});
afterEach(() => void vi.useRealTimers());

test("answers the server's stages one after the other", async () => {
  const server = new SignupServer(["m.login.registration_token", "m.login.dummy"]);
  await expect(register()).resolves.toEqual({ userId: "@alice:hs", accessToken: "token", deviceId: "DEVICE" });
  expect(server.attempts.map(({ auth }) => auth)).toEqual([
    undefined,
    { type: "m.login.registration_token", session: "s", token: "invite" },
    { type: "m.login.dummy", session: "s" },
  ]);
});

test("asks for the account again, in the same session, when the answer is lost", async () => {
  const server = new SignupServer(["m.login.dummy"]);
  // The first request passes and learns the stages; the second, which carries the dummy answer,
  // gets lost.
  server.faults = [
    undefined,
    () => {
      throw new TypeError("Load failed");
    },
  ];
  const registered = register();
  await vi.advanceTimersByTimeAsync(3000);
  await expect(registered).resolves.toMatchObject({ userId: "@alice:hs" });
  const answer = { type: "m.login.dummy", session: "s" };
  expect(server.attempts.map(({ auth }) => auth)).toEqual([undefined, answer, answer]);
});

// The refused code takes two requests: one to learn the stage, one to try the code, after which
// the same stage comes up again and ends the loop. For the unknown stage no way is left after the
// first.
test.each([
  ["a refused invite code", "m.login.registration_token", 2],
  ["a stage it doesn't know", "m.login.terms", 1],
])("gives up on %s", async (_, stage, attempts) => {
  const server = new SignupServer([stage]);
  await expect(register("wrong")).rejects.toMatchObject({ httpStatus: 401 });
  expect(server.attempts).toHaveLength(attempts);
});

test("waits for the e-mail's link through lost connections and a busy server", async () => {
  const server = new SignupServer(["m.login.email.identity"]);
  const onWaiting = vi.fn<(sendAgain: () => Promise<void>) => void>();
  const registered = register("", undefined, onWaiting);
  await vi.advanceTimersByTimeAsync(3000);
  server.faults = [
    () => {
      throw new TypeError("Load failed");
    },
    () => Response.json({ errcode: "M_LIMIT_EXCEEDED" }, { status: 429 }),
    () => new Response("Bad gateway", { status: 502 }),
  ];
  await vi.advanceTimersByTimeAsync(9000);
  // Without the first request, which carries no answer yet, all others must repeat the same proof:
  // neither a lost connection nor a busy server may start a new session or mail.
  expect(new Set(server.attempts.slice(1).map(({ auth }) => JSON.stringify(auth))).size).toBe(1);
  server.sid = "another mail";
  // Sending again changes the `sid` inside the proof object that the running sign-up already
  // holds, so its next poll carries the new one without being told.
  await onWaiting.mock.calls[0]?.[0]();
  expect(server.sendAttempts).toEqual([1, 2]);

  server.emailConfirmed = true;
  await vi.advanceTimersByTimeAsync(3000);
  await expect(registered).resolves.toMatchObject({ userId: "@alice:hs" });
  expect(server.attempts.at(-1)?.auth?.threepid_creds?.sid).toBe("another mail");
});

test("stops waiting for the e-mail's link when cancelled", async () => {
  const server = new SignupServer(["m.login.email.identity"]);
  const cancel = new AbortController();
  // The handler is attached at once because the sign-up fails while the clock is being advanced,
  // before anything else awaits it.
  const failure = register("", cancel.signal).catch((error: Error) => error.message);
  await vi.advanceTimersByTimeAsync(4000);
  cancel.abort();
  await vi.advanceTimersByTimeAsync(3000);
  await expect(failure).resolves.toBe("Email step cancelled");
  // Two requests at the start and one poll after 3 seconds. The abort at 4 seconds is noticed when
  // the pause ends at 6, before a fourth goes out.
  expect(server.attempts).toHaveLength(3);
});

test("a page loaded anew goes on with the mail and the invite code of the one before", async () => {
  const server = new SignupServer(["m.login.registration_token", "m.login.email.identity"]);
  // A kept link counts only if another page wrote it, and pages are told apart by this value.
  // Changing it from 1 to 2 stands for the reload.
  const origin = vi.spyOn(performance, "timeOrigin", "get").mockReturnValue(1);
  void register();
  await vi.advanceTimersByTimeAsync(1000);
  // The first two attempts learn the stages and hand in the invite code; the third carries the
  // e-mail proof.
  const [, , answered] = server.attempts;

  origin.mockReturnValue(2);
  server.attempts = [];
  server.emailConfirmed = true;
  await expect(register("")).resolves.toMatchObject({ userId: "@alice:hs" });
  // One request with the old session and proof suffices, although no invite code was given this
  // time.
  expect(server.attempts).toEqual([answered]);
  expect(server.sendAttempts).toEqual([1]);
});
