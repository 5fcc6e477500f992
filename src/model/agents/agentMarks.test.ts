import { createClient } from "matrix-js-sdk";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setActiveClient } from "../../app/client/clientState.ts";
import { deviceStorage } from "../../app/storage/quietStorage.ts";
import { getAgentMark } from "./agentMarks.ts";
import { guessIdentity } from "./guessIdentity.ts";

const KEY = (me: string) => `wyndlark.agentMarks.${me}`;

let users = 0;
let me = "";
let answers: ((response: Response) => void)[] = [];
const saved = vi.spyOn(deviceStorage, "writeJSON");

const reply = (body: object, status = 200) =>
  new Response(JSON.stringify(body), { status, headers: { "content-type": "application/json" } });

const sayAgent = async () => reply({ agent: true, owner: "@bo:x", about: "" });

/** Answers the lookup that waits longest. */
async function answer(body: object, status?: number): Promise<void> {
  answers.shift()?.(reply(body, status));
  await vi.advanceTimersByTimeAsync(0);
}

async function ask(...names: string[]): Promise<void> {
  for (const name of names) guessIdentity(`@${name}:x`);
  await vi.advanceTimersByTimeAsync(0);
}

beforeEach(() => {
  vi.useFakeTimers();
  saved.mockClear();
  answers = [];
  me = `@me${(users += 1)}:x`;
  const fetchFn = () => new Promise<Response>((resolve) => answers.push(resolve));
  setActiveClient(createClient({ baseUrl: "https://x", userId: me, fetchFn }));
});
afterEach(() => {
  setActiveClient(undefined);
  vi.useRealTimers();
});

test("four accounts are looked up at once, each one once, and what comes in a burst is saved once", async () => {
  await ask("a", "b", "c", "d", "claude", "a", "b");
  expect(answers).toHaveLength(4);
  await answer({ agent: true, owner: "@bo:x", about: "" });
  expect(answers).toHaveLength(4);
  while (answers.length > 0) await answer({ agent: false });
  await ask("a", "claude");
  expect(answers).toHaveLength(0);
  expect([guessIdentity("@a:x").kind, guessIdentity("@claude:x").kind]).toEqual(["agent", "human"]);

  expect(saved).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(50);
  expect(saved).toHaveBeenCalledOnce();
  expect(deviceStorage.readJSON(KEY(me))).toMatchObject({ "@a:x": { agent: true, owner: "@bo:x" } });
});

test("a lookup that fails keeps its place and is tried again, so that a directory in trouble isn't stormed", async () => {
  await ask("a", "b", "c", "d", "e");
  for (const wait of [500, 1000, 2000]) {
    for (let lookup = 0; lookup < 4; lookup += 1) await answer({ error: "Down" }, 500);
    await vi.advanceTimersByTimeAsync(wait - 1);
    await ask("a", "e");
    expect(answers).toHaveLength(0);
    await vi.advanceTimersByTimeAsync(1);
    expect(answers).toHaveLength(4);
  }
  for (let lookup = 0; lookup < 5; lookup += 1) await answer({ agent: true, owner: "@bo:x", about: "" });
  expect(["a", "e"].map((name) => guessIdentity(`@${name}:x`).kind)).toEqual(["agent", "agent"]);
});

test("a lookup that another client has begun goes on with the present one", async () => {
  await ask("a");
  setActiveClient(createClient({ baseUrl: "https://x", userId: me, fetchFn: sayAgent }));
  await answer({ error: "Down" }, 500);
  await vi.advanceTimersByTimeAsync(500);
  expect(guessIdentity("@a:x").kind).toBe("agent");
});

test("where there is no directory, names decide, also those of other servers' people", async () => {
  expect(guessIdentity("@alice:y", "Alice Bot").kind).toBe("human");
  await ask("a", "b", "c", "d", "e");
  await answer({ errcode: "M_UNRECOGNIZED" }, 404);
  while (answers.length > 0) await answer({ agent: false });
  await ask("f");
  expect(answers).toHaveLength(0);
  expect(guessIdentity("@alice:y", "Alice Bot").kind).toBe("agent");
});

test("a kept mark counts at once, is looked up after a day, and belongs to one user", async () => {
  const at = Date.now();
  const kept = {
    "@new:x": { agent: true, ts: at - 1000 },
    "@old:x": { agent: true, ts: at - 25 * 3600_000 },
    "@no:x": 7,
  };
  deviceStorage.writeJSON(KEY(me), kept);
  await ask("new", "old");
  expect(guessIdentity("@old:x").kind).toBe("agent");
  expect(answers).toHaveLength(1);

  setActiveClient(createClient({ baseUrl: "https://x", userId: "@other:x", fetchFn: () => new Promise(() => {}) }));
  expect(getAgentMark("@new:x")).toBeUndefined();
  await answer({ agent: false });
  expect(getAgentMark("@old:x")).toBeUndefined();
});
