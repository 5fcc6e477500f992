import { expect } from "../harness/journey.ts";
import { row, test, write } from "../sending/chatOfTwo.ts";

test("links whose pages never answer leave the line to the messages, and soon to other links", async ({
  chat,
  fault,
}) => {
  const { page, bo, roomId } = chat;
  let asked = 0;
  fault(({ path }) => {
    if (!path.includes("/preview_url")) return undefined;
    if (path.includes("tides")) return { status: 200, body: { "og:title": "Tide tables" } };
    asked += 1;
    return { delayMs: 60_000 };
  });
  for (let link = 0; link < 10; link += 1) await bo.say(roomId, `https://silent.example/${link}`);
  await expect(row(page, "silent.example/9")).toBeVisible();
  await expect.poll(() => asked).toBeGreaterThan(1);

  await write(page, "Still here");
  await bo.waitFor(roomId, "Still here");
  expect(asked).toBe(2);

  await bo.say(roomId, "https://tides.example/");
  await expect(row(page, "tides.example").getByTestId("link-preview")).toContainText("Tide tables", {
    timeout: 30_000,
  });
  expect(asked).toBeLessThan(5);
});
