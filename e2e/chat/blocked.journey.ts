import { callApi } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import { menuOf } from "../bubble/bubbles.ts";
import { postShare } from "../files/steps.ts";
import { choose, row, rows, write } from "../sending/chatOfTwo.ts";
import { thread } from "../threads/threadPane.ts";

test("where nothing can be written to a blocked person, nothing that needs it is offered", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo, cy] = await Promise.all([person("ann"), peer("bo"), peer("cy")]);
  const { page } = ann;
  const talked = await room([ann, bo], { direct: true, encrypted: false });
  const empty = await room([ann, cy], { direct: true, encrypted: false });
  await room([ann, bo], { name: "Harbour", encrypted: false });
  await page.getByTestId(`room-${talked}`).click();
  await write(page, "Ahoy");
  await choose(page, "Ahoy", "Reply in thread");
  await expect(page.getByTestId("input-message")).toHaveCount(2);
  await write(page, "Anybody there?");
  const blockList = `/user/${encodeURIComponent(ann.userId)}/account_data/m.ignored_user_list`;
  const body = { ignored_users: { [bo.userId]: {}, [cy.userId]: {} } };
  await callApi(front.origin, blockList, { method: "PUT", token: ann.accessToken, body });
  await expect(page.getByTestId("blocked-chat-bar")).toHaveCount(2);

  for (const message of [rows(page).first(), row(thread(page), "Anybody there?")]) {
    await message.locator(".bubble").click({ button: "right" });
    const entries = menuOf(page).locator(".entries button");
    await expect(entries).toHaveText(["Copy", "Pin", "Forward", "Save to goal", "Delete for everyone"]);
    await page.keyboard.press("Escape");
  }
  await choose(page, "Ahoy", "Forward");
  await expect(page.getByRole("dialog").locator(".destinations .cut")).toHaveText(["Harbour"]);
  await page.keyboard.press("Escape");

  await page.getByTestId(`room-${empty}`).click();
  await expect(page.getByTestId("messaging-empty-state")).toHaveText("Nothing here yet");
  await postShare(page, "the link");
  await expect(page.getByTestId(/^share-to-/).locator(".cut")).toHaveText(["Harbour"]);
});
