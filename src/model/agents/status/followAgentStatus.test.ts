import { createClient, MatrixEvent, Room, RoomStateEvent, User } from "matrix-js-sdk";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { answers } from "../../../app/client/answers.ts";
import { setActiveClient } from "../../../app/client/clientState.ts";
import { followAgentStatus } from "./followAgentStatus.ts";

const TYPE = "com.wyndlark.agent_status";
const MINUTE = 60_000;

let earlier: object[] = [];
let asked = 0;

async function fetchFn(): Promise<Response> {
  asked += 1;
  return Response.json({ chunk: earlier });
}

beforeEach(() => {
  vi.useFakeTimers();
  answers.clear();
  earlier = [];
  asked = 0;
});
afterEach(() => vi.useRealTimers());

/** A room with two agents, both online. */
function workshop() {
  const client = createClient({ baseUrl: "https://x", userId: "@me:x", fetchFn });
  setActiveClient(client);
  const room = new Room("!r:x", client, "@me:x");
  client.store.storeRoom(room);
  const present = (userId: string, presence: string, last_active_ago?: number) => {
    const user = client.getUser(userId) ?? User.createUser(userId, client);
    client.store.storeUser(user);
    user.setPresenceEvent(new MatrixEvent({ type: "m.presence", content: { presence, last_active_ago } }));
  };
  const say = (sender: string, content: object) => {
    const event = new MatrixEvent({
      type: TYPE,
      room_id: room.roomId,
      sender,
      state_key: sender,
      content,
      origin_server_ts: Date.now(),
    });
    room.currentState.setStateEvents([event]);
    client.emit(RoomStateEvent.Events, event, room.currentState, null);
  };
  for (const userId of ["@a:x", "@b:x"]) present(userId, "online");
  const follow = (userId: string) => {
    const changed = vi.fn();
    const line = followAgentStatus(client, userId, room.roomId);
    return { changed, read: line.read, stop: line.subscribe(changed) };
  };
  return { follow, present, say };
}

test("a status reaches the agent's own row only, and grows old by itself", async () => {
  const { follow, present, say } = workshop();
  const [a, b] = [follow("@a:x"), follow("@b:x")];
  await vi.advanceTimersByTimeAsync(0);
  say("@a:x", { state: "working", note: "Tests" });
  present("@a:x", "online");
  expect(a.read()).toEqual({ kind: "working", note: "Tests" });
  await vi.advanceTimersByTimeAsync(29 * MINUTE);
  expect(a.changed).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(a.read()).toEqual({ kind: "idle" });
  expect(a.changed).toHaveBeenCalledTimes(2);

  const wentAt = Date.now() - 5000;
  present("@a:x", "offline", 5000);
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(a.read()).toEqual({ kind: "offline", since: wentAt });
  expect(a.changed).toHaveBeenCalledTimes(3);
  expect(b.changed).not.toHaveBeenCalled();
});

test("the server is asked once for what was said before, and what is said now counts more", async () => {
  const { follow, say } = workshop();
  earlier = [{ type: TYPE, sender: "@a:x", content: { state: "done" }, origin_server_ts: Date.now() - MINUTE }];
  const first = follow("@a:x");
  await vi.advanceTimersByTimeAsync(0);
  expect(first.read()).toEqual({ kind: "done" });
  first.stop();
  const again = follow("@a:x");
  await vi.advanceTimersByTimeAsync(0);
  expect([again.read(), asked]).toEqual([{ kind: "done" }, 1]);

  const other = follow("@b:x");
  say("@b:x", { state: "working" });
  await vi.advanceTimersByTimeAsync(0);
  expect(other.read()).toEqual({ kind: "working" });
});
