/*
 * Silences real library clients and checks that whoever still waits on one is released: a request
 * fails once the views have let go, and a change of account data settles. The session steps must
 * be loaded beforehand, since silencing runs them.
 */
import { createClient, EventType, retryNetworkOperation } from "matrix-js-sdk";
import { beforeAll, expect, test, vi } from "vitest";
import { loadSessionSteps, type SessionSteps, setSessionSteps } from "../session/sessionSteps.ts";
import { useSessionStore } from "../session/sessionStore.ts";
import { pause } from "../waiting/pause.ts";
import { changeAccountData } from "./changeAccountData.ts";
import { setActiveClient } from "./clientState.ts";
import { silenceClient } from "./dropClient.ts";

beforeAll(async () => {
  setSessionSteps(async () => ({ beforeHandOver: [] }) as unknown as SessionSteps);
  await loadSessionSteps();
});

test("what a silenced client is asked waits as long as it is on show, and fails after that", async () => {
  const client = createClient({ baseUrl: "https://x", userId: "@me:x" });
  setActiveClient(client);
  useSessionStore.setState({ clientReady: true });
  silenceClient();

  const failed = vi.fn();
  client.getProfileInfo("@bo:x").catch(failed);
  await pause(10);
  expect(failed).not.toHaveBeenCalled();
  // The views go over to the next client.
  for (const clientReady of [false, true]) useSessionStore.setState({ clientReady });
  await vi.waitFor(() => expect(failed).toHaveBeenCalled());
  await expect(retryNetworkOperation(5, () => client.getProfileInfo("@bo:x"))).rejects.toThrow("taken over");
});

test("a change holds up no later one when its client is silenced before the record has come back", async () => {
  const written = Promise.withResolvers<void>();
  const fetchFn: typeof fetch = async (_address, request) => {
    // Tells the test that the change has been sent. No sync runs here, so its record can't come
    // back.
    if (request?.method === "PUT") written.resolve();
    return Response.json({});
  };
  const client = createClient({ baseUrl: "https://x", userId: "@me:x", fetchFn });
  // Set by hand in place of a start, because `stopClient` does its work only on a client that
  // counts as running.
  client.clientRunning = true;
  setActiveClient(client);
  const change = changeAccountData(client, EventType.IgnoredUserList, () => ({ ignored_users: { "@bo:x": {} } }));
  await written.promise;
  silenceClient();
  // This needs no assertion: a change that never settled would run the test into its time limit.
  await change;
});
