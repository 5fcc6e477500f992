import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import type { MyAgent } from "../../model/agents/myAgentsStore.ts";
import { useAgentForm } from "./useAgentForm.ts";

const drawn = vi.fn<(form: ReturnType<typeof useAgentForm>) => null>(() => null);
const Form = ({ about }: Pick<MyAgent, "about">) =>
  drawn(useAgentForm({ userId: "@scout:s", name: "Scout", about, signedIn: false, backup: false, createdTs: 0 }));
const form = () => drawn.mock.lastCall![0];
const open = (about: string) =>
  act(async () => createRoot(document.createElement("div")).render(<Form about={about} />));

test("what another device has changed meanwhile isn't taken for the user's own words", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  await open("");
  await act(async () => form().change({ name: "Ranger" }));
  await open("Finds the way");
  expect(form()).toMatchObject({ name: "Ranger", about: "Finds the way" });
  expect(form().changes()).toEqual({ name: "Ranger" });
});
