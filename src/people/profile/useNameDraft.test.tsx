import type { MatrixClient } from "matrix-js-sdk";
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { setActiveClient } from "../../app/client/clientState.ts";
import { useProfileStore } from "../../model/people/profileStore.ts";
import { useNameDraft } from "./useNameDraft.ts";

test("what is typed during a save, or while another device changes the name, stays", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const saved = Promise.withResolvers<object>();
  setActiveClient({ setDisplayName: () => saved.promise } as unknown as MatrixClient);
  useProfileStore.setState({ displayName: "Ann" });
  let name!: ReturnType<typeof useNameDraft>;
  function Editor() {
    name = useNameDraft(() => {});
    return null;
  }
  await act(async () => createRoot(document.createElement("div")).render(<Editor />));

  await act(async () => name.setDraft("Ann Lee "));
  await act(async () => void name.save());
  await act(async () => name.setDraft("Ann Lee-Bo"));
  await act(async () => saved.resolve({}));
  expect(name).toMatchObject({ draft: "Ann Lee-Bo", dirty: true });

  await act(async () => useProfileStore.getState().update({ displayName: "Annie" }));
  expect(name).toMatchObject({ draft: "Ann Lee-Bo", dirty: true });
  await act(async () => useProfileStore.getState().update({ displayName: "Ann Lee-Bo" }));
  expect(name).toMatchObject({ draft: "Ann Lee-Bo", dirty: false });
});
