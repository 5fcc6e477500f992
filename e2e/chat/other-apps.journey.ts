/*
 * Sends events as other Matrix apps shape them, and checks that they count, show, and can be
 * answered or forwarded like the app's own messages. The peer posts raw content with polls,
 * stickers and captions, and the user's page is read first in the list of chats and then in the
 * chat. The counts of rows and unread messages also show what must not become a message, such as
 * an answer to a poll.
 */
import { badgeOf, rowOf } from "../list/chatList.ts";
import { expect, test } from "../harness/journey.ts";
import { expectDrawn, makePicture, post } from "../media/madeFiles.ts";
import { choose, row, rows, write } from "../sending/chatOfTwo.ts";
import { markRead } from "../timeline/timeline.ts";

const words = (text: string) => ({ "org.matrix.msc1767.text": text });
const about = (eventId: string) => ({ "m.relates_to": { rel_type: "m.reference", event_id: eventId } });

// Declares the journey twice, since the page learns an event's type in an encrypted room only
// after decrypting it.
for (const encrypted of [true, false]) {
  test(`polls and stickers of other apps are messages in ${encrypted ? "an encrypted" : "a plain"} chat`, async ({
    person,
    peer,
    room,
    front,
  }) => {
    const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
    const { page } = ann;
    const roomId = await room([ann, bo], { name: "Harbour", encrypted });
    // With the first message read, the unread count starts at nothing and the line has a place to
    // stand.
    await markRead(front.origin, ann, roomId, await bo.say(roomId, "Read"));
    const question = { question: words("Where do we meet?"), answers: [{ id: "quay", ...words("Quay") }] };
    // The outer text is a fallback that spells out the answers, while the question inside holds
    // them as data.
    const poll = await bo.send(
      roomId,
      { ...words("Where do we meet?\n1. Quay"), "org.matrix.msc3381.poll.start": question },
      "org.matrix.msc3381.poll.start",
    );
    await expect(rowOf(page, roomId)).toContainText(`${bo.username}: Where do we meet?`);
    await expect(badgeOf(page, roomId)).toHaveText("1");
    const answer = { ...about(poll), "org.matrix.msc3381.poll.response": { answers: ["quay"] } };
    await bo.send(roomId, answer, "org.matrix.msc3381.poll.response");
    const gull = await makePicture(page, "A gull", 256, 128);
    const source = await bo.upload(roomId, gull.buffer, gull.mimeType);
    await bo.send(roomId, { body: gull.name, info: { w: 256, h: 128 }, ...source }, "m.sticker");
    // The poll and the sticker make 2. The answer was sent between them, so a count that included
    // it would have gone to 3.
    await expect(badgeOf(page, roomId)).toHaveText("2");

    await rowOf(page, roomId).click();
    await expect(page.getByTestId("unread-marker")).toBeVisible();
    // The read message, the poll and the sticker; the reply below makes it four.
    await expect(rows(page)).toHaveCount(3);
    await expectDrawn(page.getByTestId("image-A gull").locator("img"), 256);
    await choose(page, "Where do we meet?", "Reply");
    await write(page, "At the quay");
    // The line break in the poll's text matches a space here, because Playwright evens out white
    // space when it compares with a string.
    await expect(row(page, "At the quay").getByTestId("reply-preview")).toContainText("Where do we meet? 1. Quay");
    await page.reload();
    await expect(rows(page)).toHaveCount(4);
    await expect(row(page, "1. Quay")).toBeVisible();
  });
}

test("what somebody wrote with a photo or a file shows with it, wherever it goes", async ({ person, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const roomId = await room([ann, bo], { name: "Harbour" });
  const notes = await room([ann, bo], { name: "Notes" });
  const photo = await makePicture(page, "IMG_1.jpg", 800, 600);
  const { content } = await post(bo, roomId, "m.image", photo);
  // A body that differs from the filename is a caption. The photo itself is reused from the
  // content posted before.
  await bo.send(roomId, { ...content, body: "The **new** pier", filename: "IMG_2.jpg" });
  await expect(rowOf(page, roomId)).toContainText("The new pier");
  await bo.send(roomId, { ...content, msgtype: "m.file", body: "Please sign", filename: "lease   .pdf" });
  await expect(rowOf(page, roomId)).toContainText("Please sign · lease .pdf");

  await rowOf(page, roomId).click();
  // A test id is compared exactly, so this shows that the three spaces in the name were really
  // drawn together into one. The text comparison above would have passed either way.
  await expect(row(page, "Please sign").getByTestId("file-lease .pdf")).toBeVisible();
  await expect(row(page, "pier").getByTestId("image-IMG_2.jpg")).toBeVisible();
  // Only the two captions are message bodies; a picture's mere name isn't one.
  await expect(page.getByTestId("message-body")).toHaveCount(2);
  await choose(page, "pier", "Forward");
  const sheet = page.getByRole("dialog", { name: "Forward message" });
  await sheet.getByText("Notes").click();
  await sheet.getByRole("button", { name: /Forward|Send/ }).click();
  // The asterisks show that the text was passed on as it was written, not as it was drawn.
  const passedOn = await bo.waitFor(notes, "The **new** pier");
  expect(passedOn.content).toMatchObject({ msgtype: "m.image", filename: "IMG_2.jpg" });
});
