/*
 * Drives the emoji picker beside the message box, first with mouse and keyboard, then on a phone
 * with taps. Both journeys keep one picker and one text box in play and build up a single text, so
 * later steps rest on the caret, the draft and the picks that earlier steps left. What was picked
 * is read from the value of the box, and focus is checked after the picker hands over to the box
 * or the box to the picker.
 */
import { expectAccessible } from "../harness/accessible.ts";
import { expect } from "../harness/journey.ts";
import { test } from "../sending/chatOfTwo.ts";

test("emoji load on first use, and are found by name, tone and arrow keys", async ({ chat: { page } }) => {
  const box = page.getByTestId("input-message");
  const search = page.getByTestId("emoji-search");
  const cells = page.getByTestId("emoji-grid").getByRole("button");
  // Counts from the resource entries of the current document, so a reload between two counts would
  // start again at zero. The journey therefore stays on one page from the first count to the last.
  const dataRequests = () =>
    page.evaluate(
      () => performance.getEntriesByType("resource").filter(({ name }) => /compact.*\.json/.test(name)).length,
    );
  // Puts the caret between the two letters, so that the result a👋🏽!b shows the emoji going in at
  // the caret and not at the end.
  await box.fill("ab");
  await box.press("ArrowLeft");
  expect(await dataRequests()).toBe(0);

  await page.getByTestId("button-emoji").click();
  await expect(cells.first()).toHaveAccessibleName("thumbs up");
  await search.press("ArrowDown");
  await page.keyboard.press("ArrowDown");
  await expect(page.locator('[data-emoji="😀"]')).toBeFocused();
  // Two steps down led from the search through the first row to 😀, so two steps up must end in the
  // search again.
  await page.keyboard.press("ArrowUp");
  await page.keyboard.press("ArrowUp");
  await expect(search).toBeFocused();
  await page.getByRole("tab", { name: "Flags" }).click();
  await expect(page.locator('[data-emoji="🏁"]')).toBeInViewport();
  await expect(page.getByRole("tab", { name: "Flags" })).toHaveAttribute("aria-selected", "true");

  await page.getByTestId("emoji-skin-tone").click();
  await page.getByRole("radio", { name: "Medium", exact: true }).click();
  await search.fill("waving hand");
  await expectAccessible(page);
  await search.press("Enter");
  await expect(box).toBeFocused();
  // Typed at the page and not at the box, so the mark lands behind the emoji only if focus and
  // caret are right.
  await page.keyboard.type("!");
  await expect(box).toHaveValue("a👋🏽!b");

  await page.getByTestId("button-emoji").click();
  await expect(cells.first()).toHaveText("👋🏽");
  await search.fill("zzzz");
  await expect(page.getByText("No emoji found")).toBeVisible();
  // The first Escape empties the search and keeps the picker open; the second closes it.
  await search.press("Escape");
  await expect(search).toHaveValue("");
  await search.press("Escape");
  await expect(page.getByTestId("emoji-picker")).toBeHidden();
  expect(await dataRequests()).toBe(1);
});

test("on a phone the emoji take the keyboard's place, also offline, and Enter makes a line", async ({
  person,
  room,
}) => {
  const ann = await person("ann", { phone: true });
  const { page } = ann;
  const box = page.getByTestId("input-message");
  await page.getByTestId(`room-${await room([ann], { name: "Alone" })}`).tap();
  await expect(box).toBeEnabled();
  await box.fill("hi");
  await box.press("Enter");

  // The picker hasn't been opened yet at this point, so it has to come up without a connection.
  await page.context().setOffline(true);
  await page.getByTestId("button-emoji").tap();
  await page.locator('[data-emoji="🎉"]').tap();
  await page.context().setOffline(false);
  await page.locator('[data-emoji="😀"]').tap();
  // The line break stems from the Enter above, which on a phone didn't send.
  await expect(box).toHaveValue("hi\n🎉😀");
  // Focus in the box would call up the phone's keyboard over the picker.
  await expect(box).not.toBeFocused();
  await page.getByRole("button", { name: "Show keyboard" }).tap();
  await expect(box).toBeFocused();
  await expect(page.getByTestId("emoji-picker")).toBeHidden();

  await page.reload();
  await expect(box).toHaveValue("hi\n🎉😀");
  await page.getByTestId("button-emoji").tap();
  // A used emoji can stand in the grid twice, and a tap on a locator with two matches would fail.
  await page.locator('[data-emoji="🎉"]').first().tap();
  await expect(box).toHaveValue("hi\n🎉😀🎉");

  // What is picked can be seen, also below more lines than the box shows.
  await box.fill("hi\n".repeat(20));
  await page.reload();
  await page.getByTestId("button-emoji").tap();
  await page.locator('[data-emoji="🎉"]').first().tap();
  await expect(box).toHaveValue(/hi\n🎉$/);
  // Turns the height hidden below the visible part into steps of 20 pixels. Rounding lets a rest
  // under 10 pixels count as zero.
  const linesBelow = () =>
    box.evaluate((area) => Math.round((area.scrollHeight - area.clientHeight - area.scrollTop) / 20));
  expect(await linesBelow()).toBe(0);
});
