/*
 * Follows what Ann's page shows of agents: their status in the chat list and among the members,
 * the chat picture that falls asleep, the text of their messages, and whom a search offers. The
 * agents act through their own clients, and the page has to catch up by itself. Most checks come
 * in pairs, one for what must show and one for what must not.
 */
import type { Account } from "../harness/accounts.ts";
import { test } from "../harness/agents.ts";
import { DIRECTORY } from "../harness/directory.ts";
import { expect } from "../harness/journey.ts";

test("what an agent does shows in the chat list, over its chat and among the members", async ({
  person,
  peer,
  agent,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const [vera, heron] = await Promise.all([agent(ann, "Vera"), agent(bo, "Heron")]);
  const { page } = ann;
  const group = await room([ann, bo, vera, heron], { name: "Checkout" });
  const row = page.getByTestId(`room-${vera.chatId}`);
  await vera.say(vera.chatId, "Ready when you are");
  await expect(row).toContainText("Ready when you are");
  await vera.setStatus(vera.chatId, { state: "working", note: "comparing queues" });
  await expect(row.getByTestId("agent-status")).toHaveText("Working · comparing queues");
  await expect(row).not.toContainText("Ready when you are");
  // The status also has to survive a fresh start of the page, not just arrive live.
  await page.reload();
  await expect(row.getByTestId("agent-status")).toHaveText("Working · comparing queues");

  await page.getByTestId(`room-${group}`).click();
  await heron.setStatus(group, { state: "done", note: "the tests" }, "event");
  await page.getByTestId("button-toggle-settings").click();
  const memberRow = ({ userId }: Account) => page.getByTestId(`member-item-${userId}`);
  await expect(memberRow(heron)).toContainText("Agent of bo");
  await expect(memberRow(heron).getByTestId("agent-status")).toHaveText("Done · the tests");
  await expect(memberRow(vera)).toContainText("Your agent");
  // Vera is still working in her own chat but has told this group nothing: a status counts only
  // for the room in which it was set.
  await expect(memberRow(vera).getByTestId("agent-status")).toHaveText("Idle");
  await expect(memberRow(bo).getByTestId("agent-status")).toBeHidden();
  await page.keyboard.press("Escape");

  await row.click();
  const picture = page.getByTestId("chat-avatar");
  await expect(picture).toHaveAttribute("data-asleep", "false");
  await vera.goOffline();
  await expect(picture).toHaveAttribute("data-asleep", "true", { timeout: 40_000 });
  // Offline, the agent's status gives up its place in the row, and the last message returns.
  await expect(row).toContainText("Ready when you are");
});

test("a message is drawn as Markdown as soon as its sender is known for an agent", async ({ person, agent }) => {
  const ann = await person("ann");
  const { page } = ann;
  // Holding back the directory's answer makes both states visible: the bare asterisks first, then
  // the bold word. The route is set before the agent exists, so no question about it slips past.
  const answering = Promise.withResolvers<void>();
  await page.route(`**${DIRECTORY}/info?*`, async (route) => {
    await answering.promise;
    await route.continue();
  });
  const vera = await agent(ann, "Vera");
  await vera.say(vera.chatId, "It is **done**");
  await page.getByTestId(`room-${vera.chatId}`).click();
  await expect(page.getByTestId("conversation").getByText("It is **done**")).toBeVisible();
  answering.resolve();
  await expect(page.getByTestId("conversation").locator("strong", { hasText: "done" })).toBeVisible();
});

test("other people's agents are neither found nor offered as contacts", async ({ person, peer, agent, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const [mine, others] = await Promise.all([agent(ann, "Wren Own"), agent(bo, "Wren Other")]);
  const { page } = ann;
  // Ann shares a direct chat with both agents, so the foreign one isn't missing merely because her
  // app never met it.
  await room([ann, others], { direct: true });
  await room([ann, mine], { direct: true });
  await page.getByTestId("button-new-chat").click();
  await page.getByTestId("menu-new-chat").click();
  await expect(page.getByTestId(`select-person-${mine.userId}`)).toContainText("Agent");
  await expect(page.getByTestId(`select-person-${others.userId}`)).toBeHidden();
  await page.keyboard.press("Escape");

  await page.getByPlaceholder("Search").fill("Wren");
  const people = page.getByTestId("global-search-results").locator(".person-row", { has: page.locator("small") });
  // A list of one pattern demands exactly one row, so a second Wren would fail here.
  await expect(people).toHaveText([/Wren Own/]);
});
