/*
 * Drives the name draft hook through a tiny React component and checks what becomes of the text
 * when a save overlaps with a discard, with more typing or with a change from elsewhere. The
 * editNameOf helper puts a fake client and a stored name in place, renders the hook and returns a
 * getter for its latest result. The tests hold a save open with a promise that they settle
 * themselves, so each step falls at a known point of it.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { setActiveClient } from "../../app/client/clientState.ts";
import { useProfileStore } from "../../model/people/profileStore.ts";
import { useNameDraft } from "./useNameDraft.ts";

/** Gives the draft as the editor has it now. */
async function editNameOf(displayName: string, setDisplayName: (name: string) => Promise<object>) {
  // React expects this flag wherever act() is used outside a test library and warns without it.
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  setActiveClient({ setDisplayName } as unknown as MatrixClient);
  useProfileStore.setState({ displayName });
  let name!: ReturnType<typeof useNameDraft>;
  function Editor() {
    name = useNameDraft(() => {});
    return null;
  }
  // Rendering inside act() lets the first render finish, so name is set before the getter is
  // handed out.
  await act(async () => createRoot(document.createElement("div")).render(<Editor />));
  // A getter, because each render replaces name; a copy taken here would keep the first render's
  // text and functions.
  return () => name;
}

test("a name that is discarded while it's being saved doesn't stay", async () => {
  const saved = Promise.withResolvers<object>();
  const names: string[] = [];
  const name = await editNameOf("Ann", (text) => {
    names.push(text);
    return saved.promise;
  });
  await act(async () => name().draft.write("Ann Lee"));
  // The save isn't awaited: its promise settles only after saved.resolve(), so waiting for it here
  // would never end.
  await act(async () => void name().save());
  await act(async () => name().reset());
  await act(async () => saved.resolve({}));
  // The first write had already gone out, so the discard is made good by a second write with the
  // old name.
  expect(names).toEqual(["Ann Lee", "Ann"]);
  expect(useProfileStore.getState().displayName).toBe("Ann");
});

test("what is typed during a save, or while another device changes the name, stays", async () => {
  const saved = Promise.withResolvers<object>();
  const name = await editNameOf("Ann", () => saved.promise);
  await act(async () => name().draft.write("Ann Lee "));
  await act(async () => void name().save());
  await act(async () => name().draft.write("Ann Lee-Bo"));
  await act(async () => saved.resolve({}));
  // "Ann Lee " was saved trimmed as "Ann Lee", but the text typed meanwhile differs from that and
  // so still counts as unsaved.
  expect(name()).toMatchObject({ draft: { text: "Ann Lee-Bo" }, dirty: true });

  await act(async () => useProfileStore.getState().update({ displayName: "Annie" }));
  expect(name()).toMatchObject({ draft: { text: "Ann Lee-Bo" }, dirty: true });
  // Once the stored name equals the typed text, nothing is left to save and dirty falls back to
  // false.
  await act(async () => useProfileStore.getState().update({ displayName: "Ann Lee-Bo" }));
  expect(name()).toMatchObject({ draft: { text: "Ann Lee-Bo" }, dirty: false });
});
