import type { Page } from "@playwright/test";
import { test } from "../harness/agents.ts";
import { expect } from "../harness/journey.ts";
import { bubbleOf, openChat, write } from "./bubbles.ts";
import { HOSTILE_EVENTS, type HostileEvent } from "./hostileEvents.ts";

const FREEZE_MS = 2000;
const PATIENT = { timeout: 60_000 };

/**
 * The answer tells how long one task can have blocked the page since it was last asked: no longer than the longest took
 * by the clock, nor than the page worked in all, which a busy machine adds little to. A trace would take a minute.
 */
async function watchBlocks(page: Page): Promise<() => Promise<number>> {
  const browser = await page.context().newCDPSession(page);
  await browser.send("Performance.enable", { timeDomain: "threadTicks" });
  const durations = await page.evaluateHandle(() => {
    const all: number[] = [];
    const tasks = new PerformanceObserver((list) => all.push(...list.getEntries().map(({ duration }) => duration)));
    tasks.observe({ type: "longtask" });
    return all;
  });
  let worked = 0;
  return async () => {
    const { metrics } = await browser.send("Performance.getMetrics");
    const before = worked;
    worked = (metrics.find(({ name }) => name === "TaskDuration")?.value ?? Number.NaN) * 1000;
    return Math.min(worked - before, await durations.evaluate((all) => Math.max(0, ...all.splice(0))));
  };
}

/** Ten at a time, but a large one ends its round: several of them must not add up to a freeze. */
function inRounds(events: HostileEvent[]): HostileEvent[][] {
  const rounds: HostileEvent[][] = [];
  let round: HostileEvent[] = [];
  for (const event of events) {
    if (round.push(event) === 1) rounds.push(round);
    if (round.length === 10 || JSON.stringify(event).length > 5000) round = [];
  }
  return rounds;
}

test("no message breaks, freezes or tricks the app", async ({ person, peer, agent, room }) => {
  test.setTimeout(400_000);
  const [ann, mal] = await Promise.all([person("ann"), peer("mal")]);
  const bot = await agent(ann, "Finch");
  const roomId = await room([ann, mal, bot], { name: "Harbour" });
  const { page } = ann;
  const harm: string[] = [];
  page.on("pageerror", (error) => harm.push(String(error.stack)));
  page.on("request", (request) => /\/tracker/.test(request.url()) && harm.push(request.url()));
  await openChat(page, roomId);
  await expect(bubbleOf(page, await mal.say(roomId, "Hello"))).toHaveText("Hello", PATIENT);

  async function expectUnharmed(after: string): Promise<void> {
    const found = await page.evaluate(() => {
      const inBodies = [...document.querySelectorAll('[data-testid="message-body"] *')];
      const scroller = document.querySelector('[data-testid="timeline-scroll"]');
      return {
        scriptRan: "broken" in window,
        opened: document.querySelectorAll('[role="dialog"]').length,
        brokenRows: document.querySelectorAll('[data-testid="broken-row"]').length,
        covering: inBodies.filter((element) => getComputedStyle(element).position === "fixed").length,
        scriptLinks: inBodies.filter(
          (link) => link instanceof HTMLAnchorElement && /^(javascript|data):/.test(link.href),
        ).length,
        widened: !scroller || scroller.scrollWidth > scroller.clientWidth,
      };
    });
    expect({ ...found, harm }, after).toEqual({
      scriptRan: false,
      opened: 0,
      brokenRows: 0,
      covering: 0,
      scriptLinks: 0,
      widened: false,
      harm: [],
    });
  }

  async function post({ content, type, byAgent, asEdit, relation }: HostileEvent): Promise<void> {
    const sender = byAgent ? bot : mal;
    const target = asEdit || relation ? await sender.say(roomId, "Harmless") : "";
    const related = relation && { "m.relates_to": { ...relation, event_id: target } };
    if (asEdit) await sender.edit(roomId, target, content);
    else await sender.send(roomId, { ...content, ...related }, type);
  }

  const longestBlock = await watchBlocks(page);
  for (const round of inRounds(HOSTILE_EVENTS)) {
    const names = round.map(({ name }) => name).join(", ");
    for (const event of round) await post(event);
    await expect(bubbleOf(page, await mal.say(roomId, "Next")), names).toHaveText("Next", PATIENT);
    await expectUnharmed(names);
    expect(await longestBlock(), names).toBeLessThan(FREEZE_MS);
  }

  await page.reload();
  await write(page, "Still here");
  await mal.waitFor(roomId, "Still here");
  await expect(bubbleOf(page, await mal.say(roomId, "So you are"))).toBeInViewport();
  await expectUnharmed("a reload");
});

test("what only the server may say counts for nothing inside an encrypted message", async ({ person, peer, room }) => {
  const [ann, bo, mal] = await Promise.all([person("ann"), peer("bo"), peer("mal")]);
  const roomId = await room([ann, bo, mal], { name: "Harbour" });
  const { page } = ann;
  await openChat(page, roomId);
  const warning = await bo.say(roomId, "Don't pay him");
  await expect(bubbleOf(page, warning)).toHaveText("Don't pay him");

  await mal.send(roomId, { redacts: warning }, "m.room.redaction");
  await mal.send(roomId, { name: "Forged" }, "m.room.name");
  await mal.edit(roomId, warning, "Forged");
  const last = await mal.say(roomId, "Pay me");
  for (const look of [() => Promise.resolve(), () => page.reload()]) {
    await look();
    await expect(bubbleOf(page, last)).toHaveText("Pay me");
    await expect(bubbleOf(page, warning)).toHaveText("Don't pay him");
    await expect(page.getByText("Forged")).toHaveCount(0);
  }
});
