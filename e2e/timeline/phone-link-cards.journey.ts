import { expect, test } from "../harness/journey.ts";
import { openChat, rowOf } from "./timeline.ts";

const PAGE = `<title> Tide tables </title><meta name="description" content="High water at noon.">
<meta property="og:image" content="../chart.png"><script>document.title = "Taken over"</script>`;

test("where the homeserver has no card the phone reads the page, unless it is a local one", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann", { bridge: "android" }), peer("bo")]);
  const { page, bridge } = ann;
  bridge.answer("CapacitorHttp.get", () => ({ status: 200, data: PAGE }));
  const picture = await page.screenshot({ clip: { x: 0, y: 0, width: 235, height: 100 } });
  await page.context().route("https://www.harbour.example/**", (route) => route.fulfill({ body: picture }));
  const roomId = await room([bo, ann], { name: "Harbour" });
  await openChat(page, roomId);

  const refused = page.waitForResponse(/preview_url.*printer/);
  await bo.say(roomId, "https://printer.lan./status");
  await refused;
  const card = rowOf(page, await bo.say(roomId, "https://www.harbour.example/tides/today")).getByTestId("link-preview");
  await expect(card).toHaveText("harbour.exampleTide tablesHigh water at noon.");
  await expect(card.getByTestId("link-preview-image")).toHaveAttribute("src", "https://www.harbour.example/chart.png");
  expect(bridge.calls("CapacitorHttp.get")).toMatchObject([{ url: "https://www.harbour.example/tides/today" }]);
});
