/*
 * Tests the profile store against a real Matrix client whose fetch function is replaced, so that
 * requests pass through the SDK but never reach a network. Each test starts with empty local
 * storage and the store's initial state, chooses the server's answer with `connect`, then calls
 * the store's actions and looks at the state or the kept copy. The active client is removed after
 * each test.
 */
import { createClient } from "matrix-js-sdk";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setActiveClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { readKeptData, writeKeptData } from "../../app/storage/keptUserData.ts";
import { useProfileStore } from "./profileStore.ts";

const ME = "@me:server";
/**
 * Taken once for all tests: the reset restores the initial state, which holds these same
 * functions.
 */
const { load, showKept, update } = useProfileStore.getState();
const profile = () => useProfileStore.getState();

/** The server as the client sees it. Without an answer it can't be reached. */
function connect(answer?: object): void {
  const fetchFn = vi.fn(async () => {
    // Fails as `fetch` itself does without a connection, with a rejected TypeError and not an
    // error status.
    if (!answer) throw new TypeError("Failed to fetch");
    return Response.json(answer);
  });
  setActiveClient(createClient({ baseUrl: "https://server", userId: ME, fetchFn }));
}

beforeEach(() => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  vi.spyOn(console, "warn").mockImplementation(() => {});
  localStorage.clear();
  useSessionStore.setState({ userId: ME });
  // With `true` the state is replaced instead of merged, so nothing set by an earlier test
  // survives.
  useProfileStore.setState(useProfileStore.getInitialState(), true);
});
afterEach(() => {
  setActiveClient(undefined);
  vi.restoreAllMocks();
});

test("the kept profile shows at once, and stays when the server is away", async () => {
  writeKeptData("profile", ME, { displayName: "Kept", avatarUrl: "mxc://a/b" });
  showKept(ME);
  expect(profile()).toMatchObject({ userId: ME, displayName: "Kept", avatarUrl: "mxc://a/b", loading: false });
  connect();
  await load(ME);
  // After `showKept` the store is no longer loading, so the failed request leaves `error` at
  // false.
  expect(profile()).toMatchObject({ displayName: "Kept", error: false });
});

test("with nothing kept and no server there is only the error", async () => {
  connect();
  await load(ME);
  expect(profile()).toMatchObject({ userId: ME, loading: false, error: true });
});

test("the server's profile is shown and kept, and so is every change", async () => {
  connect({ displayname: "New", avatar_url: "mxc://c/d" });
  await load(ME);
  update({ displayName: "Newer" });
  expect(profile()).toMatchObject({ displayName: "Newer", avatarUrl: "mxc://c/d", loading: false });
  // The update named only `displayName`; the picture in the kept copy comes from the server's
  // answer before it.
  expect(readKeptData("profile", ME)).toEqual({ displayName: "Newer", avatarUrl: "mxc://c/d" });
});

test("an answer for a user who is no longer shown is dropped", async () => {
  connect({ displayname: "Late" });
  const loading = load(ME);
  // `load` has already set ME and sent its request when it returns the promise, so this switch
  // falls between question and answer. The answer is then compared with the user now in the store
  // and ignored.
  useProfileStore.setState({ userId: "@next:server", displayName: "Next" });
  await loading;
  expect(profile().displayName).toBe("Next");
});
