import type { Page } from "@playwright/test";
import { appClient, test } from "../harness/appSources.ts";
import { comeBackTo } from "../harness/comeBackTo.ts";
import { expect } from "../harness/journey.ts";

/** How many Matrix clients the page's memory holds. */
async function countClients(page: Page): Promise<number> {
  const tools = await page.context().newCDPSession(page);
  const client = await appClient(page);
  await client.evaluate((client) => Object.assign(window, { prototypeOfClients: Object.getPrototypeOf(client) }));
  await client.dispose();
  for (let round = 0; round < 3; round += 1) await tools.send("HeapProfiler.collectGarbage");
  const { result: prototype } = await tools.send("Runtime.evaluate", { expression: "prototypeOfClients" });
  const { objects } = await tools.send("Runtime.queryObjects", { prototypeObjectId: prototype.objectId ?? "" });
  const { result } = await tools.send("Runtime.callFunctionOn", {
    objectId: objects.objectId ?? "",
    // Prototypes of their kind are no clients.
    functionDeclaration: 'function () { return this.filter((one) => Object.hasOwn(one, "http")).length }',
    returnByValue: true,
  });
  await tools.detach();
  return result.value as number;
}

test("a client that another tab has replaced leaves the memory, with its rooms", async ({ person, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const other = await page.context().newPage();
  await other.goto("/chats");
  // What a view asks about a chat is kept for good: each client has one that no later client looks into.
  for (const name of ["One", "Two", "Three", "Four"]) {
    // The library holds on to an encrypted message that just came for five minutes.
    const roomId = await room([ann, bo], { name, encrypted: false });
    const asked = await bo.say(roomId, "Which quay?");
    await bo.say(roomId, "The north one", { "m.relates_to": { "m.in_reply_to": { event_id: asked } } });
    for (const tab of [other, page]) {
      await comeBackTo(tab);
      await tab.getByTestId(`room-${roomId}`).click();
      await expect(tab.getByTestId("timeline-scroll")).toContainText("The north one");
    }
  }
  // Of what the views drew last, React keeps up to two former ones until it draws them again.
  await expect.poll(() => countClients(page)).toBeLessThanOrEqual(3);
});
