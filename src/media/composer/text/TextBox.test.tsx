/*
 * Mounts the text box twice in a real document, once while a search field has the focus and once
 * after it has lost it.
 */
import { act, createRef } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { TextBox } from "./TextBox.tsx";
import { createWriting } from "./writing.ts";

test("a chat that opens takes the keys, but not from somebody who is writing into a field by then", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const [search, chat] = [document.createElement("input"), document.createElement("div")];
  document.body.append(search, chat);
  const box = { ref: createRef<HTMLTextAreaElement>(), roomId: "!a:s", placeholder: "Message" };
  // Every call mounts a new box, since autoFocus acts only when the element is first put in place.
  const open = () =>
    act(async () => createRoot(chat).render(<TextBox {...box} writing={createWriting()} onSubmit={() => {}} />));

  search.focus();
  await open();
  expect(document.activeElement).toBe(search);
  search.blur();
  await open();
  expect(document.activeElement).toBe(box.ref.current);
});
