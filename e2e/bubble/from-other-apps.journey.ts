/*
 * Checks that text and HTML as other apps write them are shown faithfully, and that very large
 * messages don't hold up a chat. The first test sends one text in three forms and compares what is
 * read on the page; the second opens a chat full of long lists and unfolds one.
 */
import { expect, test } from "../harness/journey.ts";
import { bubbleOf, html, openChat, replyTo, write } from "./bubbles.ts";

/**
 * Leading spaces, a line break and an address are what HTML rendering tends to lose.
 */
const CODE = "  if x:\n      see https://a.test/b";

test("a text reads the same with a mention, in a reply and from another app", async ({ person, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const roomId = await room([ann, bo], { name: "Harbour" });
  const { page } = ann;
  await openChat(page, roomId);
  const question = await bo.say(roomId, "Code?");
  const link = `<a href="https://matrix.to/#/${bo.userId}">Bo</a>`;
  const inHtml = CODE.replace("\n", "<br>");
  const quote = `<mx-reply><blockquote>Code?</blockquote></mx-reply>${inHtml}`;
  const sent = [
    await bo.say(roomId, CODE),
    await bo.say(roomId, `${CODE} Bo`, html(`${inHtml} ${link}`)),
    await bo.say(roomId, `> <${bo.userId}> Code?\n\n${CODE}`, { ...replyTo(question), ...html(quote) }),
  ];
  for (const [index, id] of sent.entries()) {
    const body = bubbleOf(page, id).getByTestId("message-body");
    await expect(body.getByRole("link", { name: "https://a.test/b" })).toHaveAttribute("href", "https://a.test/b");
    // The mention adds " Bo" to the second form alone, and the quote in the third must not show in
    // the body.
    expect(await body.innerText()).toBe(index === 1 ? `${CODE} Bo` : CODE);
  }
  await expect(bubbleOf(page, sent[1] ?? "").getByRole("link", { name: "Bo" })).toBeVisible();
  await write(page, "Thanks");

  const rich = "<div>5</div><div>12</div>10<sup>6</sup> <details><summary>More</summary><p>the rest</p></details>";
  const body = bubbleOf(page, await bo.say(roomId, "Figures", html(`${rich}<b>https://a.test/c</b>`)));
  await expect(body.getByRole("link", { name: "https://a.test/c" })).toBeVisible();
  // Separate divs need a break between them, or 5 and 12 would read as 512.
  expect(await body.getByTestId("message-body").innerText()).toMatch(/^5\n+12\n+10/);
  await body.getByText("More").click();
  await expect(body.getByText("the rest")).toBeVisible();
  // Enter folds the details and must not open the message's menu as well.
  await body.getByText("More").press("Enter");
  await expect(body.getByText("the rest")).toBeHidden();
  await expect(page.getByRole("dialog")).toHaveCount(0);
});

test("forty heavy messages don't stop a chat, and each can be read whole", async ({ person, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const roomId = await room([ann, bo], { name: "Harbour", encrypted: false });
  const { page } = ann;
  const heavy = html(`<ul>${"<li>a</li>".repeat(3900)}</ul><p>The end</p>`);
  let last = "";
  for (let count = 0; count < 40; count++) last = await bo.say(roomId, "Many", heavy);
  await openChat(page, roomId);
  const bubble = bubbleOf(page, last);
  await expect(bubble).toBeInViewport({ timeout: 60_000 });
  // The messages hold 156,000 list items together, and fewer than 12,000 may be in the page while
  // folded.
  expect(await page.locator(".message-body li").count()).toBeLessThan(40 * 300);
  await bubble.getByRole("button", { name: "Show all" }).click();
  await expect(bubble.getByText("The end")).toBeVisible();
  await bubble.getByRole("button", { name: "Show less" }).click();
  await expect(bubble.getByRole("button", { name: "Show all" })).toBeVisible();
});
