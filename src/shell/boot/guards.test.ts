/*
 * Runs both guards against real DOM nodes and an in-memory IndexedDB. Each guard patches a shared
 * prototype and nothing here restores it, so the patches outlast the test that installs them.
 */
import { IDBDatabase, IDBFactory } from "fake-indexeddb";
import { expect, test, vi } from "vitest";
import { installBfcacheGuard } from "./bfcacheGuard.ts";
import { installTranslationGuard } from "./translationGuard.ts";

const leave = (persisted: boolean) => window.dispatchEvent(Object.assign(new Event("pagehide"), { persisted }));

test("nodes that a translator moved neither throw nor get lost", () => {
  const remove = Node.prototype.removeChild;
  installTranslationGuard();
  const guarded = Node.prototype.removeChild;
  // A second installation must not wrap the wrapper again.
  installTranslationGuard();
  expect(guarded).not.toBe(remove);
  expect(Node.prototype.removeChild).toBe(guarded);

  const view = document.createElement("p");
  const wrapper = document.createElement("font");
  const text = document.createTextNode("hello");
  wrapper.append(text);
  view.append(wrapper);
  expect(view.removeChild(text)).toBe(text);
  expect(text.parentNode).toBe(wrapper);

  const added = document.createTextNode("new");
  // The text sits in the wrapper, not in the view, so the new node goes to the end instead of
  // throwing.
  view.insertBefore(added, text);
  expect([...view.childNodes]).toEqual([wrapper, added]);
  view.insertBefore(text, wrapper);
  expect([...view.childNodes]).toEqual([text, wrapper, added]);
});

test("a page on its way into the back-forward cache holds no transaction", async () => {
  // Has to come before the installation, which patches whichever IDBDatabase is global at that
  // moment.
  vi.stubGlobal("IDBDatabase", IDBDatabase);
  installBfcacheGuard();
  const database = await new Promise<globalThis.IDBDatabase>((resolve) => {
    const opening = new IDBFactory().open("any", 1);
    opening.addEventListener("upgradeneeded", () => opening.result.createObjectStore("things"));
    opening.addEventListener("success", () => resolve(opening.result));
  });
  const begin = () => {
    const ended = vi.fn();
    database.transaction("things", "readwrite").addEventListener("abort", ended);
    return ended;
  };

  const before = begin();
  // Without persisted the page isn't being frozen, so the transaction may complete by itself.
  leave(false);
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(before).not.toHaveBeenCalled();

  const running = begin();
  leave(true);
  await vi.waitFor(() => expect(running).toHaveBeenCalled());
  // No pageshow came, so the guard still counts the page as frozen and aborts this one as it
  // opens.
  const late = begin();
  await vi.waitFor(() => expect(late).toHaveBeenCalled());
});
