import { createClient } from "matrix-js-sdk";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { loadSessionSteps, type SessionSteps, setSessionSteps } from "../session/sessionSteps.ts";
import { useSessionStore } from "../session/sessionStore.ts";
import { setActiveClient } from "./clientState.ts";
import { holdRequests, silenceClient } from "./dropClient.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("a silenced client finishes what is under way, asks nothing while the user is away, and goes on once they are back", async () => {
  setSessionSteps(async () => ({ beforeHandOver: [] }) as unknown as SessionSteps);
  await loadSessionSteps();
  vi.stubGlobal("fetch", async () => Response.json({ displayname: "Bo" }));
  const client = createClient({ baseUrl: "https://x", userId: "@me:x" });
  const ask = () => client.getProfileInfo("@bo:x").then(({ displayname }) => displayname);
  setActiveClient(client);
  useSessionStore.setState({ clientReady: true });
  const back = Promise.withResolvers<void>();
  silenceClient();
  holdRequests(back.promise);
  expect(await ask()).toBe("Bo");

  await vi.advanceTimersByTimeAsync(60_000);
  const outcome = vi.fn();
  void ask().then(outcome, outcome);
  await vi.advanceTimersByTimeAsync(1000);
  back.resolve();
  await vi.advanceTimersByTimeAsync(0);
  expect(await ask()).toBe("Bo");
  // On the screen nothing fails: that waits until the views go over to the next client.
  expect(outcome).not.toHaveBeenCalled();
  useSessionStore.setState({ clientReady: false });
  await vi.advanceTimersByTimeAsync(0);
  expect(outcome).toHaveBeenCalledWith(expect.objectContaining({ name: "AbortError" }));
});
