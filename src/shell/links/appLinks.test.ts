/*
 * Checks which links are followed again after a reload or a restart, and how the stored list is
 * cut and read. Resetting the modules plays the reload, because the link memory reads its lists
 * from storage only when its module loads.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { deviceStorage } from "../../app/storage/quietStorage.ts";
import { APP_LINKS_OPENED_KEY, readLinkList, rememberLink } from "./appLinks.ts";

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  vi.resetModules();
});

/**
 * Imported anew on each call: a static import would keep the memory of the first load.
 */
const freshMemory = async () => (await import("./appLinks.ts")).linkMemory;

test("a launch link is followed once per run, a new tap on it again, a sign-on return never twice", async () => {
  const memory = await freshMemory();
  expect(memory.accept("wyndlark://chats/a", "/chats/a", true)).toBe(true);
  expect(memory.accept("wyndlark://sso-callback?t=1", "/sso-callback?t=1", false)).toBe(true);

  vi.resetModules();
  const reloaded = await freshMemory();
  expect(reloaded.accept("wyndlark://chats/a", "/chats/a", true)).toBe(false);
  expect(reloaded.accept("wyndlark://chats/a", "/chats/a", false)).toBe(true);

  // A restart loses the links of this run but keeps the sign-on returns, which are stored on the
  // device.
  sessionStorage.clear();
  vi.resetModules();
  const restarted = await freshMemory();
  expect(restarted.accept("wyndlark://sso-callback?t=1", "/sso-callback?t=1", true)).toBe(false);
  expect(restarted.accept("wyndlark://sso-callback?t=2", "/sso-callback?t=2", true)).toBe(true);
});

test("the list keeps the newest 20 links and reads past anything else", () => {
  let links: string[] = [];
  // Of "link 0" to "link 24" the five oldest fall out, so "link 5" comes first.
  for (let at = 0; at < 25; at++) links = rememberLink(links, `link ${at}`, deviceStorage, APP_LINKS_OPENED_KEY);
  expect(readLinkList(deviceStorage, APP_LINKS_OPENED_KEY)).toEqual(links);
  expect([links.length, links[0]]).toEqual([20, "link 5"]);

  // The single link under the older key goes to the front, and entries that aren't strings are
  // dropped.
  localStorage.setItem("wyndlark.appLinkOpened", "old");
  localStorage.setItem(APP_LINKS_OPENED_KEY, '[1,"a",null]');
  expect(readLinkList(deviceStorage, APP_LINKS_OPENED_KEY)).toEqual(["old", "a"]);
  // Parsing fails before the older key is read, so "old" is missing too.
  localStorage.setItem(APP_LINKS_OPENED_KEY, "{");
  expect(readLinkList(deviceStorage, APP_LINKS_OPENED_KEY)).toEqual([]);
});
