import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { pause } from "../../../app/waiting/pause.ts";
import { withUnsentAttachmentStore } from "../../../model/unsent/attachmentDatabase.ts";

/** Each with modules of its own. */
async function openTab() {
  vi.resetModules();
  const { useSessionStore } = await import("../../../app/session/sessionStore.ts");
  const { addWaitingAttachments, handTraysOver } = await import("./trayStore.ts");
  useSessionStore.setState({ isLoggedIn: true, clientReady: true });
  return { addWaitingAttachments, handTraysOver };
}

const onTheirWay = async () =>
  JSON.stringify(await withUnsentAttachmentStore<unknown>("readonly", (store) => store.get("trays")));

test("waiting files follow the client from tab to tab", async () => {
  const first = await openTab();
  await first.addWaitingAttachments("me:room", [new File(["1"], "one.txt"), new File(["2"], "two.txt")]);
  await first.handTraysOver();
  const handedOver = await onTheirWay();

  // Its user leaves it before it has taken everything over.
  const second = await openTab();
  await second.handTraysOver();
  await pause(100);
  expect(await onTheirWay()).toBe(handedOver);
  expect(handedOver).toMatch(/one\.txt.*two\.txt/);
});
