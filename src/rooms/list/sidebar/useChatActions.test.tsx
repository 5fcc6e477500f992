/*
 * Mounts `useChatActions` in a component that draws nothing and calls its commands directly. The
 * first call has no client and must end in an error. After that a client with replaced push rule
 * calls shows how actions on two chats overlap.
 */
import { createClient, Room } from "matrix-js-sdk";
import { act } from "react";
import { createRoot } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { expect, test, vi } from "vitest";
import { setActiveClient } from "../../../app/client/clientState.ts";
import type { ChatListRoom } from "../../../model/rooms/chatListRoom.ts";
import { useChatActions } from "./useChatActions.ts";

const chat = (roomId: string) => ({ roomId }) as ChatListRoom;

test("two chats muted in quick succession are both muted, and what can't be done is told", async () => {
  // React warns about `act` unless this flag is set.
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  // Each render of `List` assigns it anew, so the checks read the latest state.
  let actions!: ReturnType<typeof useChatActions>;
  function List() {
    actions = useChatActions();
    return null;
  }
  await act(async () =>
    createRoot(document.createElement("div")).render(
      <MemoryRouter>
        <List />
      </MemoryRouter>,
    ),
  );

  // Before there is a client, the kept list shows already.
  await act(async () => actions.commands.onQuickAction(chat("!a"), "muted", true));
  expect(actions.error).not.toBe("");

  const client = createClient({ baseUrl: "http://localhost", userId: "@me:hs" });
  for (const roomId of ["!a", "!b"]) client.store.storeRoom(new Room(roomId, client, "@me:hs"));
  // No sync runs here, so the client has to claim that its first one is complete.
  vi.spyOn(client, "isInitialSyncComplete").mockReturnValue(true);
  // Each mute hangs until the test resolves its promise, which lets the test choose which one ends
  // first.
  const answers = { "!a": Promise.withResolvers<void>(), "!b": Promise.withResolvers<void>() };
  const mute = vi.spyOn(client, "addPushRule").mockImplementation(async (_scope, _kind, roomId) => {
    await answers[roomId as keyof typeof answers].promise;
    return {};
  });
  vi.spyOn(client, "setPushRuleEnabled").mockResolvedValue({});
  vi.spyOn(client, "getPushRules").mockResolvedValue({ global: {} });
  setActiveClient(client);
  await act(async () => actions.commands.onQuickAction(chat("!a"), "muted", true));
  await act(async () => actions.commands.onQuickAction(chat("!b"), "muted", true));
  // Both calls have gone out though neither has an answer: one chat doesn't wait for another.
  expect(mute.mock.calls.map(([, , roomId]) => roomId)).toEqual(["!a", "!b"]);

  // The end of one leaves the question about another open.
  await act(async () => actions.commands.onDelete(chat("!b"), null));
  await act(async () => answers["!a"].resolve());
  // `!b` is never answered, so the count of running actions falls from 2 to 1 and `busy` stays
  // true.
  expect(actions).toMatchObject({ busy: true, error: "", sheet: { roomId: "!b", deleting: true } });
});
