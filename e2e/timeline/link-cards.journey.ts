/*
 * Checks the cards of links that the homeserver makes, against a small web server run by the test
 * itself. A fixture starts that server and hands over its address, and the homeserver is set up to
 * be allowed to read it. The journey then follows three links: one at the end of the chat, one
 * that arrives while it is open, and an older one whose card has to wait until it disturbs nobody.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import { freePort } from "../../deployment/freePort.ts";
import { LINK_PREVIEW_SETTINGS } from "../../deployment/homeserver/linkPreviews.ts";
import { expect } from "../harness/journey.ts";
import { test as base } from "../harness/ownHomeserver.ts";
import { fill, openChat, rowOf, wheel } from "./timeline.ts";

const PAGE = `<title>Queues</title><meta property="og:title" content="Two queue designs">
<meta property="og:description" content="What each does when a worker stops."><meta property="og:image" content="/chart.png">`;

const test = base.extend<{ pagesAt: string }>({
  pagesAt: async ({ page }, provide) => {
    // A screenshot serves as a real PNG of known size, so a natural width of 470 later proves that
    // this very picture got through.
    const picture = await page.screenshot({ clip: { x: 0, y: 0, width: 470, height: 200 } });
    const server = createServer(({ url }, response) => {
      // Any other path gets the same page, so each link in the journey can have its own address.
      const isPicture = url === "/chart.png";
      response
        .writeHead(200, { "Content-Type": isPicture ? "image/png" : "text/html" })
        .end(isPicture ? picture : PAGE);
    });
    const port = await freePort();
    await once(server.listen(port, "127.0.0.1"), "listening");
    await provide(`http://127.0.0.1:${port}`);
    // Closing alone would wait for connections that are kept open, so they are ended too.
    server.close().closeAllConnections();
  },
});
test.use({ synapse: { ...LINK_PREVIEW_SETTINGS, url_preview_ip_range_whitelist: ["127.0.0.1"] } });

test("a link gets its card from the homeserver, but never in the middle of what is being read", async ({
  person,
  peer,
  room,
  front,
  pagesAt,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const roomId = await room([bo, ann], { name: "Harbour" });
  const older = await bo.say(roomId, `Before: ${pagesAt}/older`);
  // Pushes the older link up, out of view when the chat opens at its end.
  await fill(bo, roomId, 12);
  const recent = await bo.say(roomId, `Lately: ${pagesAt}/recent`);
  await expect(page.getByTestId(`room-${roomId}`)).toContainText("Lately");
  await openChat(page, roomId);

  const cardOf = (eventId: string) => rowOf(page, eventId).getByTestId("link-preview");
  await expect(cardOf(recent)).toHaveText("127.0.0.1Two queue designsWhat each does when a worker stops.");
  await expect(cardOf(recent).getByTestId("link-preview-image")).toHaveJSProperty("naturalWidth", 470);
  const fresh = await bo.say(roomId, `Now: ${pagesAt}/fresh`);
  await expect(cardOf(fresh)).toBeInViewport({ ratio: 1 });
  const quote = `> <${bo.userId}> Now: ${pagesAt}/fresh\n\nRead it`;
  // The link stands in the quoted lines alone, and the answer gets a card all the same.
  const answer = await bo.say(roomId, quote, { "m.relates_to": { "m.in_reply_to": { event_id: fresh } } });
  await expect(cardOf(answer)).toBeVisible();
  const kept = () => page.evaluate((userId) => localStorage.getItem(`wyndlark.kept.linkCards.${userId}`), ann.userId);
  // Each lookahead searches from the start, so the two may be kept in either order. The reload
  // below needs them both stored.
  await expect.poll(kept).toMatch(/^(?=.*older)(?=.*fresh)/);
  await wheel(page, -10_000);
  await expect(rowOf(page, older)).toBeVisible();
  // The card is known by now, but putting it in would shift what is being read.
  await expect(cardOf(older)).not.toBeAttached();

  // With the homeserver's previews failing, a card after the reload can come just from what the
  // device kept.
  const undo = front.intercept(({ path }) => (path.includes("/preview_url") ? { status: 500 } : undefined));
  await page.reload();
  await expect(cardOf(older)).toBeVisible();
  undo();
});

test("the homeserver fetches nothing from a private address", async ({ account, front }) => {
  const answer = await fetch(`${front.origin}/_matrix/client/v1/media/preview_url?url=http://127.0.0.2/`, {
    headers: { Authorization: `Bearer ${account.accessToken}` },
  });
  expect(answer.status).toBe(403);
});
