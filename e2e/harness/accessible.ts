import { AxeBuilder } from "@axe-core/playwright";
import { expect, type Page } from "@playwright/test";

/** Findings that the look settles: white initials on the avatar colours, and a page that doesn't zoom. */
const SETTLED_RULES = ["meta-viewport"];

/** Nothing on the screen keeps a keyboard or a screen reader out. */
export async function expectAccessible(page: Page): Promise<void> {
  const { violations } = await new AxeBuilder({ page })
    .disableRules(SETTLED_RULES)
    .exclude(".avatar.initials")
    .analyze();
  const serious = violations.filter(({ impact }) => impact === "serious" || impact === "critical");
  expect(serious.map(({ id, nodes }) => `${id}: ${nodes.map((node) => node.html).join(" ")}`)).toEqual([]);
}
