/*
 * Follows one locked message through fake time, from its first hidden drawing to the report. The
 * waiting time belongs to the event and not to the component, so drawing it anew must neither hide
 * it again nor report it twice.
 */
import { createClient, MatrixEvent, Room } from "matrix-js-sdk";
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, it, vi } from "vitest";
import { setActiveClient } from "../../app/client/clientState.ts";
import { reportClientError } from "../../app/errors/clientErrorReports.ts";
import { WaitingMessage } from "./WaitingMessage.tsx";

vi.mock("../../app/errors/clientErrorReports.ts");

const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

it("shows after a second, and reports once after half a minute, however often it is drawn", async () => {
  const [roomId, eventId] = ["!room:a.test", "$locked"];
  const client = createClient({ baseUrl: "http://127.0.0.1:9", userId: "@ann:a.test" });
  const room = new Room(roomId, client, "@ann:a.test");
  const event = new MatrixEvent({ event_id: eventId, room_id: roomId, type: "m.room.encrypted", content: {} });
  // With the event in the room's timeline, the diagnosis finds it there and has no need to fetch
  // it, hence inRoom in the report.
  await room.addLiveEvents([event], { addToState: false });
  client.store.storeRoom(room);
  setActiveClient(client);
  // This also holds Date.now still, from which the waiting time is reckoned.
  vi.useFakeTimers();
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);

  const page = document.createElement("div");
  const root = createRoot(page);
  const draw = (...keys: string[]) =>
    act(async () => root.render(keys.map((key) => <WaitingMessage key={key} eventId={eventId} roomId={roomId} />)));
  const shown = () => page.querySelectorAll('[data-seen="true"]').length;

  await draw("chat");
  await pass(999);
  expect(shown()).toBe(0);
  await pass(1);
  expect(shown()).toBe(1);
  // New keys unmount the first notice and mount two others, which are visible at once.
  await draw("chat again", "thread");
  expect(shown()).toBe(2);
  // 1,000 and 28,999 make 29,999 milliseconds, one short of the check.
  await pass(28_999);
  expect(reportClientError).not.toHaveBeenCalled();
  await pass(1);
  expect(reportClientError).toHaveBeenCalledExactlyOnceWith("message-waiting", "A message stayed waiting", {
    inRoom: true,
    reason: "none",
    backupKey: false,
  });
});
