/*
 * Checks the notes a signed-out visitor leaves in local storage: what they wanted to open or do,
 * which provider an account belongs to, and a confirmation waiting for a deletion. Each test
 * starts with empty storage and fake timers, writes a note through one function, moves the clock
 * and reads the note back through its counterpart. No real time passes, so limits of up to a day
 * can be tested on both sides.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { readDeleteConfirmation, saveDeleteConfirmation } from "../passwordCheck/deleteConfirmation.ts";
import { useSessionStore } from "../sessionStore.ts";
import {
  markPendingDeleteAccount,
  markSsoStarted,
  rememberSsoAccount,
  ssoProviderOf,
  startedSsoProvider,
  takeAwaitedSso,
  takePendingDeleteAccount,
} from "./accountMemory.ts";
import { rememberPendingAdd, rememberPendingChat, takePendingAdd, takePendingChat } from "./pendingLinks.ts";

const MINUTE = 60_000;

beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers();
  // Vitest runs a function returned from `beforeEach` as the cleanup after each test.
  return () => vi.useRealTimers();
});

describe("what a signed-out visitor wanted", () => {
  test.each([
    ["a contact link", () => rememberPendingAdd("alice"), takePendingAdd, "alice", 24 * 60],
    ["a chat link", () => rememberPendingChat("!a:hs"), takePendingChat, "!a:hs", 24 * 60],
    ["a deletion", markPendingDeleteAccount, takePendingDeleteAccount, true, 60],
    ["a sign-in through a provider", () => markSsoStarted("google"), takeAwaitedSso, true, 30],
  ])("%s is taken once, and not after its time", (_, remember, take, wanted, minutes) => {
    remember();
    // One minute short of the limit: for a contact link, 24 * 60 - 1 = 1439 minutes.
    vi.advanceTimersByTime((minutes - 1) * MINUTE);
    expect(take()).toBe(wanted);
    expect(take()).toBeFalsy();

    remember();
    vi.advanceTimersByTime((minutes + 1) * MINUTE);
    expect(take()).toBeFalsy();
    // A take that comes too late must also delete the record, not just refuse it.
    expect(localStorage).toHaveLength(0);
  });

  test("the chat that a leaving user had open isn't one", () => {
    useSessionStore.setState({ endingSession: true });
    rememberPendingChat("!secret:hs");
    useSessionStore.setState({ endingSession: false });
    expect(takePendingChat()).toBeUndefined();
  });
});

test("an account's provider: the newer list holds over the older one", () => {
  // The number 3 stands among the IDs to show that an entry that isn't text does no harm to the
  // others.
  localStorage.setItem("wyndlark.googleAccounts", '["@a:hs","@b:hs",3]');
  rememberSsoAccount("@b:hs", "apple");
  expect(["@a:hs", "@b:hs", "@c:hs", ""].map(ssoProviderOf)).toEqual(["google", "apple", undefined, undefined]);
  expect(startedSsoProvider()).toBe("google");
});

test("a deletion that waits for its provider holds for its account and half an hour", () => {
  saveDeleteConfirmation("@a:hs", { session: "s", provider: "google" });
  vi.advanceTimersByTime(29 * MINUTE);
  expect(readDeleteConfirmation("@a:hs")).toEqual({ session: "s", provider: "google" });
  expect(readDeleteConfirmation("@b:hs")).toBeUndefined();
  // 29 + 2 = 31 minutes, just past the half hour.
  vi.advanceTimersByTime(2 * MINUTE);
  expect(readDeleteConfirmation("@a:hs")).toBeUndefined();
});
