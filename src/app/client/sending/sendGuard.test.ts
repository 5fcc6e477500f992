/*
 * Runs the two guard steps, installed together on a small fake client, through situations that
 * differ in what the server says and in when the client knows the room. A send passes
 * awaitEncryption first and refuseClearText at its request, and is judged by what got out, whether
 * it was refused, how often the server was asked and how many seconds of fake time went by. The
 * last test also repeats a bare request, without the event step before it.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { installOutgoingSteps } from "../outgoingSteps.ts";
import { awaitEncryption, refuseClearText, SendNotReadyError } from "./sendGuard.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const ROOM = "!room:server";
const notFound = Object.assign(new Error("Not found"), { errcode: "M_NOT_FOUND", httpStatus: 404 });
/** What a proxy says while the homeserver is away. */
const noServer = Object.assign(new Error("Not found"), { httpStatus: 404 });

interface Situation {
  /** What the server answers about the room's encryption. */
  server: Record<string, unknown> | Error;
  /** When the client knows the room and would encrypt for it. */
  encryptsAfterMs?: number;
  noCrypto?: boolean;
}

/** A client that sends as the real one does: in clear while it doesn't know better. */
function fakeClient({ server, encryptsAfterMs = Infinity, noCrypto }: Situation) {
  // Read from the fake clock, so knows() changes only as the timers are run.
  const begin = Date.now();
  const knows = () => Date.now() - begin >= encryptsAfterMs;
  const sent: string[] = [];
  const client = {
    // Without crypto the room is there from the start, so that what is missing is the crypto
    // module and not the room.
    getRoom: () => (knows() || noCrypto ? {} : null),
    getCrypto: () => (noCrypto ? undefined : { isEncryptionEnabledInRoom: async () => knows() }),
    getStateEvent: vi.fn(async () => {
      if (server instanceof Error) throw server;
      return server;
    }),
    http: { authedRequest: async (_method: string, path: string) => void sent.push(path.split("/")[4] ?? path) },
    async sendEvent(roomId: string, type: string) {
      // Settled after the wait, not before: with encryptsAfterMs 3000 the type is already
      // m.room.encrypted by the time this runs. A reaction stays readable even then.
      const wireType = knows() && type !== "m.reaction" ? "m.room.encrypted" : type;
      // Split at its slashes, this path has the type at index 4, which is what gets recorded in
      // sent.
      await client.http.authedRequest("PUT", `/rooms/${encodeURIComponent(roomId)}/send/${wireType}/m1.1`);
    },
  };
  // Only what the guard uses of a client.
  installOutgoingSteps(client as unknown as MatrixClient, { events: [awaitEncryption], requests: [refuseClearText] });
  return { client, sent };
}

async function send(situation: Situation, type = "m.room.message") {
  const { client, sent } = fakeClient(situation);
  const begin = Date.now();
  // Turns a refusal into a value at once; otherwise it would be an unhandled rejection while the
  // timers run.
  const outcome = client.sendEvent(ROOM, type).then(
    () => undefined,
    (error: unknown) => error,
  );
  // Plays the polling through: 15 pauses of 200 ms make the 3 seconds of one case, 75 make the 15
  // of the others.
  await vi.runAllTimersAsync();
  const refused = (await outcome) instanceof SendNotReadyError;
  // A refused send still counts one question, because awaitEncryption keeps the answer and the
  // request step takes it.
  return { sent, refused, asked: client.getStateEvent.mock.calls.length, seconds: (Date.now() - begin) / 1000 };
}

const encrypted = { algorithm: "m.megolm.v1.aes-sha2" };

test.each<[string, Situation, Awaited<ReturnType<typeof send>>]>([
  [
    "a room that the client encrypts for costs no question",
    { server: encrypted, encryptsAfterMs: 0 },
    { sent: ["m.room.encrypted"], refused: false, asked: 0, seconds: 0 },
  ],
  [
    "a plain room costs one question",
    { server: notFound },
    { sent: ["m.room.message"], refused: false, asked: 1, seconds: 0 },
  ],
  [
    "an encrypted room is waited for",
    { server: encrypted, encryptsAfterMs: 3000 },
    { sent: ["m.room.encrypted"], refused: false, asked: 1, seconds: 3 },
  ],
  [
    "after 15 seconds nothing leaves in clear",
    { server: encrypted },
    { sent: [], refused: true, asked: 1, seconds: 15 },
  ],
  [
    "nor does it while the encryption hasn't started",
    { server: encrypted, noCrypto: true },
    { sent: [], refused: true, asked: 1, seconds: 15 },
  ],
  ["nor when the server can't tell", { server: noServer }, { sent: [], refused: true, asked: 1, seconds: 0 }],
])("%s", async (_name, situation, result) => {
  expect(await send(situation)).toEqual(result);
});

// The server's answer is "unknown" here, but clearSendTarget gives no room for these types, so the
// request step passes them on without looking at it.
test.each(["m.reaction", "com.wyndlark.agent_status", "im.wyndlark.call.ring", "im.wyndlark.call.end"])(
  "%s is never refused",
  async (type) => expect(await send({ server: noServer }, type)).toMatchObject({ sent: [type], refused: false }),
);

test("a repeated request asks the server again: the room may have changed", async () => {
  const { client, sent } = fakeClient({ server: notFound });
  await client.sendEvent(ROOM, "m.room.message");
  // The first send has used up its kept "plain", so the repeated request finds none and hears this
  // new answer.
  client.getStateEvent.mockResolvedValue(encrypted);
  const repeated = client.http.authedRequest("PUT", `/rooms/${encodeURIComponent(ROOM)}/send/m.room.message/m1.1`);
  await expect(repeated).rejects.toBeInstanceOf(SendNotReadyError);
  // Still only the first send: the refusal comes before the request is passed on.
  expect(sent).toHaveLength(1);
});
