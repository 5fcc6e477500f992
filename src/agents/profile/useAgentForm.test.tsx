/*
 * Checks useAgentForm through a component that draws nothing: a mock receives the form on each
 * render, and the test reads the latest one. The steps build on each other, from an edit through a
 * conflict to a save.
 */
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import type { MyAgent } from "../../model/agents/myAgentsStore.ts";
import { useAgentForm } from "./useAgentForm.ts";

const drawn = vi.fn<(form: ReturnType<typeof useAgentForm>) => null>(() => null);
const Form = ({ about }: Pick<MyAgent, "about">) =>
  drawn(useAgentForm({ userId: "@scout:s", name: "Scout", about, signedIn: false, backup: false, createdTs: 0 }));
/**
 * Has to be called afresh after each act, since an older form still holds the texts of its own
 * render.
 */
const form = () => drawn.mock.lastCall![0];
/**
 * Mounts in a new root, as if the page were opened again; the unsaved name has to survive that.
 */
const open = (about: string) =>
  act(async () => createRoot(document.createElement("div")).render(<Form about={about} />));

test("what another device has changed isn't taken for the user's own words, and they replace nothing unseen", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const send = vi.fn<() => Promise<boolean>>(async () => true);
  await open("");
  await act(async () => form().name.write("Ranger"));
  await open("Finds the way");
  expect(form()).toMatchObject({ name: { text: "Ranger" }, about: { text: "Finds the way" }, canSave: true });
  await act(async () => form().about.write("a".repeat(501)));
  expect(form().canSave).toBe(false);

  await act(async () => form().about.write("Finds any way"));
  await open("Finds the way home");
  expect(form()).toMatchObject({ about: { text: "Finds any way", other: "Finds the way home" }, canSave: false });
  // Drops the user's own about text, which settles the conflict and leaves only the name to send.
  await act(async () => form().about.write(undefined));
  await act(async () => form().save(send));
  expect(send).toHaveBeenCalledWith({ name: "Ranger" });
  expect(form().changed).toBe(false);
});
