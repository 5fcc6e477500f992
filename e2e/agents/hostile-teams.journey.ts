/*
 * Fills a user's app with rooms whose team records were written by a stranger, and checks that the
 * records are shown as text and stay within their place. Page errors and requests for a tracker
 * gather in one list from before the first room is made, and expectUnharmed compares that list
 * along with the state of the page, first in the chat list and then among the teams.
 */
import { hostileTeams } from "../bubble/hostileEvents.ts";
import { expect, test } from "../harness/journey.ts";

test("a team that a stranger says the user leads is text, and stays in its card", async ({ person, peer, room }) => {
  const [ann, mal] = await Promise.all([person("ann"), peer("mal")]);
  const { page } = ann;
  const harm: string[] = [];
  page.on("pageerror", (error) => harm.push(String(error.stack)));
  page.on("request", (request) => request.url().includes("tracker") && harm.push(request.url()));
  let last = "";
  for (const content of hostileTeams(ann.userId)) {
    const record = { type: "com.wyndlark.team", state_key: "", content };
    // The rooms are made one after another, so the last one showing up stands for the others
    // having arrived.
    last = await room([mal, ann], { name: "Theirs", create: { initial_state: [record] } });
  }

  async function expectUnharmed(place: string): Promise<void> {
    const found = await page.getByTestId(place).evaluate((element) => ({
      scriptRan: "broken" in window,
      opened: document.querySelectorAll('[role="dialog"]').length,
      widened: element.scrollWidth > element.clientWidth,
    }));
    expect({ ...found, harm }).toEqual({ scriptRan: false, opened: 0, widened: false, harm: [] });
  }

  await expect(page.getByTestId(`room-${last}`)).toBeVisible();
  await expectUnharmed("chat-list");
  await page.getByTestId("icon-nav-agents").click();
  const cards = page.getByTestId("list-teams").locator('[data-testid^="team-"]');
  await expect(cards.filter({ hasText: "<b>{{name}}</b>" })).toBeVisible();
  // Listing the cards doesn't wait for them, which is why one is expected to be visible first.
  for (const card of await cards.all()) expect((await card.boundingBox())?.height).toBeLessThan(200);
  await expectUnharmed("agents-home");
});
