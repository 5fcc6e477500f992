/*
 * Checks that a phone makes a card itself where the homeserver has none, reading the page through
 * its native HTTP. The bridge answers those calls with a fixed page and picture and records them,
 * so the journey can tell which addresses the phone asked for.
 */
import { expect, test } from "../harness/journey.ts";
import { openChat, rowOf } from "./timeline.ts";

/**
 * The title has spaces to trim, the picture a relative path, and the script a title that would
 * show if it were run.
 */
const PAGE = `<title> Tide tables </title><meta name="description" content="High water at noon.">
<meta property="og:image" content="../chart.png"><script>document.title = "Taken over"</script>`;
const DRAWING = Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="235" height="100"/>');

test("where the homeserver has no card the phone reads the page, unless it is a local one", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann", { bridge: "android" }), peer("bo")]);
  const { page, bridge } = ann;
  const picture = await page.screenshot({ clip: { x: 0, y: 0, width: 235, height: 100 } });
  bridge.answer("CapacitorHttp.get", ({ url }: { url: string }) => {
    const file = url.includes("drawn") ? DRAWING : picture;
    return { status: 200, data: url.endsWith(".png") ? file.toString("base64") : PAGE };
  });
  const roomId = await room([bo, ann], { name: "Harbour" });
  await openChat(page, roomId);

  const refused = page.waitForResponse(/preview_url.*printer/);
  await bo.say(roomId, "https://printer.lan./status");
  // The homeserver has answered by now, so a phone that read local pages would have its call among
  // those compared below.
  await refused;
  const cardOf = async (link: string) => rowOf(page, await bo.say(roomId, link)).getByTestId("link-preview");
  const card = await cardOf("https://www.harbour.example/tides/today");
  await expect(card).toHaveText("harbour.exampleTide tablesHigh water at noon.");
  await expect(card.getByTestId("link-preview-image")).toHaveJSProperty("naturalWidth", 235);
  const asked = ["https://www.harbour.example/tides/today", "https://www.harbour.example/chart.png"];
  // The lists must be equally long, so a call for the printer would fail this. "../chart.png" seen
  // from /tides/today becomes /chart.png.
  expect(bridge.calls("CapacitorHttp.get")).toMatchObject(asked.map((url) => ({ url })));

  // It can take a page minutes to draw one.
  const drawn = await cardOf("https://drawn.harbour.example/tides/today");
  await expect(drawn).toContainText("Tide tables");
  // The bytes under the .png address are an SVG here: the card keeps its text and goes without a
  // picture.
  await expect(drawn.locator(".picture")).toHaveCount(0);
});
