/*
 * Checks that waiting files outlive a page, are shared between tabs and end with the session. Each
 * `openPage` loads the store's module anew, with an empty map of trays, while localStorage and the
 * fake IndexedDB stay. Two such pages therefore act as a reload or as two tabs.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { withUnsentAttachmentStore } from "../../../model/unsent/attachmentDatabase.ts";

const ME = "@me:x";

/** With modules of its own. */
async function openPage() {
  vi.resetModules();
  return await import("./trayStore.ts");
}

/**
 * The content repeats the name, so a test can tell whose bytes came back.
 */
const files = (...names: string[]) => names.map((name) => new File([`Inside ${name}`], name, { type: "text/plain" }));
const countOnDevice = () => withUnsentAttachmentStore("readonly", (store) => store.count());
/**
 * Browsers send this event only to other tabs. Both pages share one window here, so it is sent by
 * hand.
 */
const tellOtherTabs = () => dispatchEvent(new StorageEvent("storage", { key: `wyndlark_waiting_files:${ME}:!a` }));

beforeEach(() => localStorage.clear());

test("the next page finds the files that wait, in their order, until they are sent", async () => {
  await (await openPage()).trayOf(ME, "!a").add(files("1", "2", "3"));
  const tray = (await openPage()).trayOf(ME, "!a");
  expect(tray.store.getState().reading).toBe(true);
  await vi.waitUntil(() => !tray.store.getState().reading);
  const waiting = tray.store.getState().files;
  expect(waiting.map(({ file }) => [file.name, file.type])).toEqual([
    ["1", "text/plain"],
    ["2", "text/plain"],
    ["3", "text/plain"],
  ]);
  expect(await waiting[2]?.file.text()).toBe("Inside 3");

  tray.remove(waiting);
  // Nothing is left to read, so `takeUp` returns before it sets `reading`. The deletion in the
  // database isn't awaited by `remove`, hence the wait below.
  expect((await openPage()).trayOf(ME, "!a").store.getState()).toEqual({ files: [], reading: false });
  await vi.waitUntil(async () => (await countOnDevice()) === 0);
});

test("a file that the device doesn't give back keeps its place until it does", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  await (await openPage()).trayOf(ME, "!c").add(files("1", "2"));
  // Throws until it is restored, so the second try in `takeUp` fails as well.
  const broken = vi.spyOn(IDBObjectStore.prototype, "getAll").mockImplementation(() => {
    throw new Error("Broken");
  });
  const tray = (await openPage()).trayOf(ME, "!c");
  const seen = () => tray.store.getState().files.map(({ file, standIn }) => [file.name, standIn === true]);
  await vi.waitUntil(() => !tray.store.getState().reading);
  await tray.add(files("3"));
  expect(seen()).toEqual([
    ["1", true],
    ["2", true],
    ["3", false],
  ]);
  broken.mockRestore();
  await tray.takeUp();
  expect(seen()).toEqual([
    ["1", false],
    ["2", false],
    ["3", false],
  ]);
  expect(await tray.store.getState().files[0]?.file.text()).toBe("Inside 1");
});

test("a tab shows what another has added, and no longer what was sent there", async () => {
  const [here, there] = [(await openPage()).trayOf(ME, "!a"), (await openPage()).trayOf(ME, "!a")];
  const names = () => here.store.getState().files.map(({ file }) => file.name);
  await here.add(files("1"));
  // The first look, made by `trayOf`, came before file 1 was added.
  await there.takeUp();
  await there.add(files("2"));
  tellOtherTabs();
  await vi.waitUntil(() => names().length === 2);
  there.remove(there.store.getState().files.slice(0, 1));
  tellOtherTabs();
  // No wait is needed: `takeUp` drops files before its first await. File 1 goes because `here` had
  // noted it as seen on the device.
  expect(names()).toEqual(["2"]);
});

test("a file that is still being kept when the session ends doesn't outlast it", async () => {
  const { forgetTrays, trayOf } = await openPage();
  const before = await countOnDevice();
  const adding = trayOf(ME, "!b").add(files("secret"));
  // Empties the tray while `add` is still running, so `isWaiting` is false for the file from here
  // on.
  forgetTrays();
  await adding;
  expect(await countOnDevice()).toBe(before);
  expect(trayOf(ME, "!b").store.getState()).toEqual({ files: [], reading: false });
});
