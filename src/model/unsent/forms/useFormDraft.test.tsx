/*
 * Draws the hook in a bare component and reads its latest result from the arguments of a mock.
 * Further createFormDrafts instances of the same name share only local storage with the drawn one,
 * and so act as the next page or another tab.
 */
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { createFormDrafts, type FormDrafts } from "./formDrafts.ts";
import { useFormDraft } from "./useFormDraft.ts";

const START = { title: "Sail to Hull", tries: new Map<string, string>() };

const drawn = vi.fn<(form: ReturnType<typeof useFormDraft<typeof START>>) => null>(() => null);

async function show(drafts: FormDrafts<typeof START>): Promise<void> {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  useSessionStore.setState({ userId: "@me:s" });
  const isFilled = ({ title }: typeof START) => title !== "";
  const Form = () => drawn(useFormDraft(drafts, "room", () => START, isFilled));
  await act(async () => createRoot(document.createElement("div")).render(<Form />));
}

test("what is being sent is offered again only when its page ends meanwhile, with what was tried", async () => {
  await show(createFormDrafts("goal"));

  const { form, send } = drawn.mock.lastCall![0];
  // The work never settles, so only pagehide can bring the draft back. The draft is discarded
  // before the work starts and adds to the form's own map; putBack then stores that same form,
  // attempt included.
  void send(() => new Promise(() => form.tries.set("words", "txn")));
  const ofNextPage = createFormDrafts("goal");
  expect(ofNextPage.get("room")).toBeUndefined();
  dispatchEvent(new Event("pagehide"));
  expect(ofNextPage.get("room")).toEqual({ title: "Sail to Hull", tries: new Map([["words", "txn"]]) });
});

test("a form that was filled in further in another tab is so in this one", async () => {
  await show(createFormDrafts("topic"));
  createFormDrafts<typeof START>("topic").set("room", { ...START, title: "Sail to Hull at eight" });
  const [key = ""] = Object.keys(localStorage).filter((key) => key.includes("topic room"));
  await act(async () => {
    // The first event makes the instance drop its own copy; the second is the return on which the
    // hook reads again.
    dispatchEvent(new StorageEvent("storage", { key }));
    dispatchEvent(new Event("focus"));
  });
  expect(drawn.mock.lastCall![0].form.title).toBe("Sail to Hull at eight");
});
