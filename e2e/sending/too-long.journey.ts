/*
 * Takes texts near and beyond the size that a Matrix event may have, 65,536 bytes. The first, of
 * 78,000 characters, must return to the box below what is already there; the shorter ones must get
 * through.
 */
import { expect } from "../harness/journey.ts";
import { choose, row, test, unsentCount, write } from "./chatOfTwo.ts";

test("a text that the server never takes goes back into the box; an answer to a long one and its edit arrive", async ({
  chat: { page, bo, roomId },
}) => {
  const box = page.getByTestId("input-message");
  const tooLong = "far too long ".repeat(6000);
  await write(page, tooLong);
  await expect(row(page, "far too long")).toContainText("Too large for the server");
  await expect(page.getByTestId("button-retry-send")).toBeHidden();
  await box.fill("half-written");
  await page.getByTestId("button-edit-unsent").click();
  await expect(box).toHaveValue(`half-written\n${tooLong}`);
  await expect(box).toBeFocused();
  await expect(row(page, "far too long")).toBeHidden();
  expect(await unsentCount(page)).toBe(0);

  await box.fill("");
  await bo.say(roomId, "quite long ".repeat(2500));
  await expect(row(page, "quite long")).toBeVisible();
  await choose(page, "quite long", "Reply");
  await write(page, "Agreed");
  await bo.waitFor(roomId, "Agreed");

  // 36,000 characters fit into one event, but an edit that repeated them in both `body` and
  // `m.new_content` would need 72,000 and be refused. The full text is therefore looked for in
  // `m.new_content`.
  const long = "rather long ".repeat(3000);
  await write(page, `${long}indeed`);
  await bo.waitFor(roomId, `${long}indeed`);
  await choose(page, "rather long", "Edit");
  await write(page, `${long}in fact`);
  await bo.waitFor(roomId, ({ content }) => content["m.new_content"]?.body === `${long}in fact`);
});
