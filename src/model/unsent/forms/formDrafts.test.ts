/*
 * Checks that form drafts pass through local storage from one page or tab to another. Each
 * createFormDrafts call has a map of its own over the shared storage, so a second instance plays
 * the other page. The session store's user ID decides whose drafts are found.
 */
import { beforeEach, expect, test } from "vitest";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { createFormDrafts } from "./formDrafts.ts";

const form = { name: "Scout", tries: new Map([["words", "txn"]]), decidedOn: new Set(["@a:s"]), over: { name: "" } };
/** As another page has them. */
const drafts = () => createFormDrafts<typeof form & { photo?: File }>("agent");

beforeEach(() => {
  localStorage.clear();
  useSessionStore.setState({ userId: "@me:s" });
});

test("a form outlives the page, without its photo", () => {
  const ofPage = drafts();
  const withPhoto = { ...form, photo: new File(["a"], "a.png") };
  ofPage.set("new", withPhoto);
  expect(ofPage.get("new")).toBe(withPhoto);
  // JSON leaves out a field whose value is undefined, so photo must be absent here, which
  // toStrictEqual checks and toEqual wouldn't.
  expect(drafts().get("new")).toStrictEqual(form);

  useSessionStore.setState({ userId: "@other:s" });
  for (const seen of [ofPage, drafts()]) expect(seen.get("new")).toBeUndefined();
  useSessionStore.setState({ userId: "@me:s" });
  ofPage.set("new", undefined);
  for (const seen of [ofPage, drafts()]) expect(seen.get("new")).toBeUndefined();
});

test("what was done to a form in another tab holds in this one", () => {
  const [here, there] = [drafts(), drafts()];
  here.set("new", form);
  there.set("new", { ...form, name: "Scout of Hull" });
  const [key = ""] = Object.keys(localStorage).filter((key) => key.includes("forms"));
  // Browsers send this event only to other documents; without it, the first instance would go on
  // answering from its own map.
  dispatchEvent(new StorageEvent("storage", { key }));
  expect(here.get("new")?.name).toBe("Scout of Hull");
});

test("what fails because the user signs out doesn't stay on the device", () => {
  useSessionStore.setState({ userId: null });
  drafts().set("new", form);
  expect(Object.keys(localStorage).filter((key) => key.includes("forms"))).toEqual([]);
});
