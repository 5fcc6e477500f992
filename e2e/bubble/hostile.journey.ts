import { expect, test } from "../harness/journey.ts";
import { bubbleOf, openChat, write } from "./bubbles.ts";
import { HOSTILE_EVENTS } from "./hostileEvents.ts";

test("no message breaks, freezes or tricks the app", async ({ person, peer, room }) => {
  test.setTimeout(400_000);
  const [ann, mal, bot] = await Promise.all([person("ann"), peer("mal"), peer("bot")]);
  const roomId = await room([ann, mal, bot], { name: "Harbour" });
  const { page } = ann;
  const harm: string[] = [];
  page.on("pageerror", (error) => harm.push(String(error.stack)));
  page.on("request", (request) => /\/tracker/.test(request.url()) && harm.push(request.url()));
  await openChat(page, roomId);

  async function expectUnharmed(after: string): Promise<void> {
    const found = await page.evaluate(() => {
      const inBodies = [...document.querySelectorAll('[data-testid="message-body"] *')];
      const scroller = document.querySelector('[data-testid="timeline-scroll"]');
      return {
        scriptRan: "broken" in window,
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
      brokenRows: 0,
      covering: 0,
      scriptLinks: 0,
      widened: false,
      harm: [],
    });
  }

  for (const { name, content, type, byAgent, asEdit, relation } of HOSTILE_EVENTS) {
    const sender = byAgent ? bot : mal;
    const target = asEdit || relation ? await sender.say(roomId, "Harmless") : "";
    const related = relation && { "m.relates_to": { ...relation, event_id: target } };
    if (asEdit) await sender.edit(roomId, target, content);
    else await sender.send(roomId, { ...content, ...related }, type);
    // A page that hangs on the one doesn't draw the next.
    await expect(bubbleOf(page, await mal.say(roomId, "Next")), name).toHaveText("Next", { timeout: 10_000 });
    await expectUnharmed(name);
  }

  await page.reload();
  await write(page, "Still here");
  await mal.waitFor(roomId, "Still here");
  await expect(bubbleOf(page, await mal.say(roomId, "So you are"))).toBeInViewport();
  await expectUnharmed("a reload");
});
