/*
 * Plays through a page that ends in the middle of sending a form, with two stores of the same name
 * standing for the page and the one after it.
 */
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { createFormDrafts } from "./formDrafts.ts";
import { useFormDraft } from "./useFormDraft.ts";

const START = { title: "Sail to Hull", tries: new Map<string, string>() };

test("what is being sent is offered again only when its page ends meanwhile, with what was tried", async () => {
  // Tells React that `act` is in use here; otherwise it warns about updates.
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  useSessionStore.setState({ userId: "@me:s" });
  const ofPage = createFormDrafts<typeof START>("goal");
  const drawn = vi.fn<(form: ReturnType<typeof useFormDraft<typeof START>>) => null>(() => null);
  const Form = () =>
    drawn(
      useFormDraft(
        ofPage,
        "room",
        () => START,
        () => true,
      ),
    );
  await act(async () => createRoot(document.createElement("div")).render(<Form />));

  const { form, send } = drawn.mock.lastCall![0];
  // The promise never settles, so the form stays in sending. Its executor runs at once and notes a
  // try in the form's own map, which the restored draft must contain.
  void send(() => new Promise(() => form.tries.set("words", "txn")));
  const ofNextPage = createFormDrafts("goal");
  expect(ofNextPage.get("room")).toBeUndefined();
  // Stands for the end of the page: expected to be empty just before, the next page's store must
  // have the draft after it.
  dispatchEvent(new Event("pagehide"));
  expect(ofNextPage.get("room")).toEqual({ title: "Sail to Hull", tries: new Map([["words", "txn"]]) });
});
