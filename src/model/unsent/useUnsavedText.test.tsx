/*
 * Runs the hook in a small component that hands each result to a mock, so the mock's last call
 * holds the current state. Steps run inside act, which lets renders and effects settle before the
 * next expectation. A new root stands for a reopened page: React state starts anew, and only the
 * draft in localStorage carries over.
 */
import { act } from "react";
import { createRoot, type Root } from "react-dom/client";
import { beforeEach, expect, test, vi } from "vitest";
import { saveDraft } from "./drafts.ts";
import { useUnsavedText } from "./useUnsavedText.ts";

const drawn = vi.fn<(notes: ReturnType<typeof useUnsavedText>) => null>(() => null);
const Notes = ({ saved }: { saved: string }) => drawn(useUnsavedText(saved, "$goal notes"));
/**
 * Ask for it anew at each step: the functions in an older result still hold the writing of their
 * own render.
 */
const notes = () => drawn.mock.lastCall![0];
const change = (run: () => void) => act(async () => run());
let page: Root;

const show = (saved: string) => change(() => page.render(<Notes saved={saved} />));
/** As after the page was closed and opened again. */
async function open(saved = ""): Promise<void> {
  page = createRoot(document.createElement("div"));
  await show(saved);
}

beforeEach(() => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  localStorage.clear();
});

test("what is written while a save is under way outlives that save", async () => {
  await open();
  await change(() => notes().write("First"));
  // Starting the save adds "First" to the known texts, so its arrival as the saved text below
  // doesn't count as somebody else's.
  const finish = await act(async () => notes().beginSave("First"));
  await change(() => notes().write("First and second"));
  await show("First");
  // The text is now "First and second", not the "First" that was sent, so finishing clears neither
  // the state nor the draft.
  await change(finish);
  expect(notes()).toMatchObject({ writing: { text: "First and second" }, other: undefined });

  await open("First");
  expect(notes()).toMatchObject({ writing: { text: "First and second", found: true }, other: undefined });
  await change(notes().beginSave("First and second"));
  expect(notes().writing).toBeUndefined();
  await open();
  expect(notes().writing).toBeUndefined();
});

test("what was saved elsewhere since is shown before it is replaced, also after a new start", async () => {
  await open("Old");
  await change(() => notes().write("Old and mine"));
  // The draft knows only "Old", the text it began from, so this saved text is reported as other.
  await open("From the phone");
  expect(notes()).toMatchObject({ writing: { text: "Old and mine" }, other: "From the phone" });
  await change(() => notes().keep());
  expect(notes().other).toBeUndefined();
  // Keeping allowed exactly "From the phone". A further change is unknown again and has to be
  // shown too.
  await show("From the phone again");
  expect(notes().other).toBe("From the phone again");
  await change(() => notes().write(undefined));
  expect(notes()).toMatchObject({ writing: undefined, other: undefined });
});

test("whoever has written on in another tab finds it so in this one", async () => {
  await open();
  await change(() => notes().write("First"));
  saveDraft("", "$goal notes", { text: "First and second", mentions: [], known: [""] });
  // A tab gets no storage event for its own writes, so the test finds the draft's key and
  // dispatches the event itself.
  const [key = ""] = Object.keys(localStorage).filter((key) => key.includes("$goal notes"));
  await change(() => dispatchEvent(new StorageEvent("storage", { key })));
  // Not before they are back: the tabs would follow each other's keys.
  expect(notes().text).toBe("First");
  await change(() => dispatchEvent(new Event("focus")));
  expect(notes()).toMatchObject({ text: "First and second", takenOver: 1 });
});

test("a draft of an earlier version, which doesn't know what it began from, replaces nothing unseen", async () => {
  // Without known texts the hook assumes only an empty one, so "Saved" may not be replaced unseen.
  saveDraft("", "$goal notes", { text: "Mine", mentions: [] });
  await open("Saved");
  expect(notes()).toMatchObject({ writing: { text: "Mine" }, other: "Saved" });
});
