/*
 * Runs tellUntilHeard on fake timers, so that minutes of retrying pass at once. The first test
 * makes four tries fail and cuts the line after them; the second hands over new reads while a slow
 * one is still out. Both need the active client, which every try asks for.
 */
import { onlineManager } from "@tanstack/react-query";
import { createClient } from "matrix-js-sdk";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setActiveClient } from "../../app/client/clientState.ts";
import { tellUntilHeard } from "./tellUntilHeard.ts";

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  setActiveClient(createClient({ baseUrl: "http://localhost" }));
});
afterEach(() => vi.useRealTimers());

test("the server is told again until it has heard, and at once when the line is back", async () => {
  const tries: number[] = [];
  void tellUntilHeard("a chat", async () => {
    tries.push(Date.now() / 1000);
    if (tries.length < 5) throw new Error("Offline");
  });
  await vi.advanceTimersByTimeAsync(4000);
  onlineManager.setOnline(false);
  await vi.advanceTimersByTimeAsync(600_000);
  onlineManager.setOnline(true);
  await vi.advanceTimersByTimeAsync(200_000);
  // The waits double: 0.5, 1 and 2 seconds. The line goes at 4 and is back 600 seconds later, at
  // 604.
  expect(tries).toEqual([0, 0.5, 1.5, 3.5, 604]);
});

test("of what is read while the server is being told, it hears the latest", async () => {
  const heard: string[] = [];
  const slowly = (eventId: string) => async () => {
    await new Promise((answered) => setTimeout(answered, 3000));
    heard.push(eventId);
  };
  for (const eventId of ["first", "second", "third"]) void tellUntilHeard("a chat", slowly(eventId));
  void tellUntilHeard("another", slowly("other"));
  await vi.advanceTimersByTimeAsync(20_000);
  // "third" takes the place of "second" before "first" is through.
  expect(heard).toEqual(["first", "other", "third"]);
});
