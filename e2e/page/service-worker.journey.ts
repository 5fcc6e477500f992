/*
 * Checks what the service worker does with requests from the page: it must load media for the
 * signed-in user and keep the encryption module only when that really is one. Each journey first
 * waits until the worker controls the page. The pages' own requests are then compared with the
 * front's log or with the browser's caches.
 */
import type { Page } from "@playwright/test";
import { expect, test } from "../harness/journey.ts";

async function openWithWorker(page: Page): Promise<void> {
  await page.goto("/login");
  // Until a controller is set, requests go past the worker and would prove nothing.
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
}

test("pictures and videos in the page load as the signed-in user", async ({ page, front, account }) => {
  const upload = async (type: string, file: Uint8Array<ArrayBuffer>): Promise<string> => {
    const headers = { Authorization: `Bearer ${account.accessToken}`, "Content-Type": type };
    const response = await fetch(`${front.origin}/_matrix/media/v3/upload`, { method: "POST", headers, body: file });
    const { content_uri } = await response.json();
    return content_uri.replace("mxc://", "");
  };
  await openWithWorker(page);
  // Only the token is stored. An image element can't send an Authorization header of its own.
  await page.evaluate((token) => localStorage.setItem("wyndlark_access_token", token), account.accessToken);

  const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="7" height="7"/>';
  const picture = await upload("image/svg+xml", new TextEncoder().encode(svg));
  const width = await page.evaluate(async (id) => {
    const image = new Image();
    image.src = `/_matrix/media/v3/download/${id}`;
    // decode() rejects when no picture arrives, and a width of 7 shows that it's the uploaded one.
    await image.decode();
    return image.naturalWidth;
  }, picture);
  expect(width).toBe(7);

  const film = await upload("video/mp4", new Uint8Array(300_000).fill(7));
  const parts = await page.evaluate(async (id) => {
    const load = async (range: string) => {
      const response = await fetch(`/_matrix/client/v1/media/download/${id}`, { headers: { Range: range } });
      return [response.status, response.headers.get("content-range"), (await response.arrayBuffer()).byteLength];
    };
    // Of 300000 bytes these ask for the first 100, for the last 1000, and for a range that starts
    // just past the end, which has to give 416.
    return Promise.all([load("bytes=0-99"), load("bytes=299000-"), load("bytes=300000-")]);
  }, film);
  expect(parts).toEqual([
    [206, "bytes 0-99/300000", 100],
    [206, "bytes 299000-299999/300000", 1000],
    [416, "bytes */300000", 0],
  ]);
  // The three ranges are asked for at the same time, yet the film may be fetched from the server
  // only once.
  expect(front.requests.filter(({ path }) => path.includes(film))).toHaveLength(1);
});

test("only the real encryption module is kept", async ({ page, front }) => {
  // The status is 200, so only the content type betrays that this is no module.
  const wrongPage = { status: 200, headers: { "Content-Type": "text/html" }, body: "<!doctype html>" };
  const restore = front.intercept(({ path }) => (path.endsWith(".wasm") ? wrongPage : undefined));
  await openWithWorker(page);
  const load = () =>
    page.evaluate(async () => {
      const { href } = document.querySelector<HTMLLinkElement>('link[type="application/wasm"]') ?? { href: "" };
      const type = (await fetch(href)).headers.get("content-type");
      return [type, (await caches.match(href))?.headers.get("content-type")];
    });
  // The wrong answer reaches the page, but no cache holds it.
  expect(await load()).toEqual(["text/html", undefined]);
  restore();
  await page.reload();
  // Polled, as the copy may be stored only after the answer has been given.
  await expect.poll(load).toEqual(["application/wasm", "application/wasm"]);
});
