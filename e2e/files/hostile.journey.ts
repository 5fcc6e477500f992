/*
 * Sends files and events built to break out of the viewer, and checks that the app withstands
 * them. Two marks tell whether one got through: connections to a second server, which the files
 * point at, and localStorage.taken, which their scripts try to set. Both are read late in the
 * first test, after the files have been shown, and only then does the user click a link that may
 * lead out. The second test is about cost: a long file must show without being coloured.
 */
import { mergeTests } from "@playwright/test";
import { expect } from "../harness/journey.ts";
import { test as withSecondServer } from "../harness/secondServer.ts";
import { post } from "../media/madeFiles.ts";
import { row, test as withChat, write } from "../sending/chatOfTwo.ts";
import { makePdf } from "./madePdf.ts";
import { openFilesTab, sendingAndViewing } from "./steps.ts";

/**
 * Gives one test the fixtures of both, the chat and the second server.
 */
const test = mergeTests(withChat, withSecondServer);

/**
 * Tries to load from or move to the server by markup, style and script. The forms named head and
 * documentElement hide the document's properties of those names, for code that relies on them.
 * Five tries stand in the list and the call is pushed as a sixth; each counts as refused if it
 * throws. The count is written only when fetch fails too, so "6 refused" vouches for seven
 * refusals.
 */
const prying = (server: string) => `<!DOCTYPE html><base href="${server}">
<meta http-equiv="refresh" content="0;${server}"><link rel="stylesheet" href="${server}"><link rel="preconnect" href="${server}">
<form name="head"></form><form name="documentElement"><input name="getAttributeNames"></form>
<img src="${server}"><iframe src="${server}"></iframe><p style="background: url(${server})" id="said"></p>
<a href="#results">Results</a> <a href="${server}">Away</a> <button onclick="location = '${server}'">Leave</button>
<h2 id="results" style="margin-top: 3000px">The results</h2>
<script>
  const tries = [() => localStorage.length, () => top.localStorage.length, () => document.cookie,
    () => { top.location = "${server}" }, () => { parent.location = "${server}" }];
  tries.push(() => {
    const relay = { urls: "turn:${new URL(server).host}?transport=tcp", username: "a", credential: "b" };
    const call = new RTCPeerConnection({ iceServers: [relay] });
    call.createDataChannel("out");
    call.setLocalDescription();
  });
  document.head.append(Object.assign(document.createElement("link"), { rel: "preconnect", href: "${server}" }));
  const refused = tries.filter((attempt) => { try { attempt() } catch { return true } });
  new Image().src = "${server}";
  navigator.sendBeacon("${server}");
  fetch("${server}").catch(() => { said.textContent = refused.length + " refused" });
</script>`;

test("nobody's file reaches the network, the session or the page's thread", async ({ chat, secondServer }) => {
  const { page, bo: mal, roomId } = chat;
  const server = `http://${secondServer.host}/`;
  const view = sendingAndViewing(page, mal, roomId);
  const code = page.getByTestId("file-viewer-code");
  const script = `<script>localStorage.taken = 1; fetch("${server}")</script>`;

  await view("report.html", prying(server));
  const report = page.getByTestId("file-viewer-page").contentFrame().frameLocator("iframe");
  await expect(report.locator("#said")).toHaveText("6 refused");
  await report.getByText("Results", { exact: true }).click();
  // The heading starts 3000 pixels down, so it is in view only if the link jumped within the page,
  // although the base address points at the server.
  await expect(report.getByText("The results")).toBeInViewport();
  await view("leaving.html", `<script>location = "${server}"</script>`);
  // The frame tried to leave by itself, and ends on Chromium's error page instead of the server's.
  await expect.poll(() => page.frames().map((frame) => frame.url())).toContain("chrome-error://chromewebdata/");

  await view(
    "a.md",
    `${script}\n\n![far](${server}) <img src=x onerror="localStorage.taken=1"> [x](javascript:alert(1))`,
  );
  await expect(page.getByTestId("file-viewer-markdown")).toContainText("far");
  await expect(page.getByTestId("file-viewer-markdown").locator("script, img, [href^=javascript]")).toHaveCount(0);
  // Nesting this deep can exhaust the stack of a recursive parser or renderer, so the source is
  // expected in place of the formatted text.
  await view("deep.md", ">".repeat(20_000));
  await expect(code).toContainText(">>>");
  await view("deep.html", "<div>".repeat(300_000));
  await expect(code).toContainText("<div>");
  await view("slow.js", "=/[".repeat(100_000));
  await expect(code).toContainText("=/[");
  // The number is above 2^53, so parsing and writing it again would give 1234567890123456800, and
  // would keep only the second of the two ids. The comma expected below shows that the first is
  // still followed by something.
  await view("ids.json", '{"id":1234567890123456789,"id":2}');
  await expect(code).toContainText('"id": 1234567890123456789,');
  await view("deep.json", "[".repeat(100_000) + "]".repeat(100_000));
  await expect(code).toContainText("[[[");
  // An OpenAction runs as soon as a reader opens the file: first the script, then the address.
  const action = `/OpenAction << /S /JavaScript /JS (app.launchURL("${server}")) /Next << /S /URI /URI (${server}) >> >>`;
  await view("script.pdf", makePdf({ catalogue: action }));
  await expect(page.locator("[data-page]")).toHaveAttribute("data-drawn");
  // An event's file should have an mxc address. This one names the second server directly, and
  // must not be fetched from there.
  await mal.send(roomId, { msgtype: "m.file", body: "far.txt", url: server.replace("http", "https") });
  await page.getByRole("button", { name: "Open far.txt" }).click();
  await expect(page.getByTestId("file-viewer-body")).toContainText("This file couldn't be read");

  const buffer = Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9">${script}</svg>`);
  await post(mal, roomId, "m.image", { name: "a.svg", mimeType: "image/svg+xml", buffer });
  // The name says zip and the type says SVG, so the two disagree about what may be done with it.
  await post(mal, roomId, "m.file", { name: "drawing.zip", mimeType: "image/svg+xml", buffer });
  for (const msgtype of ["m.file", "m.image", "m.video"]) {
    // Every field has the wrong type or a foreign address, and the gallery still has to list the
    // rest.
    const info = {
      size: {},
      mimetype: [],
      duration: "x",
      thumbnail_url: server,
      thumbnail_info: 1,
      thumbnail_file: [],
    };
    await mal.send(roomId, { msgtype, body: { a: 1 }, url: server, info, file: 7 });
  }
  await openFilesTab(page);
  const gallery = page.getByTestId("media-gallery-grid");
  await expect(gallery).toContainText("Untitled");
  await expect(gallery).toContainText("Unavailable");
  await expect(gallery.getByRole("listitem").filter({ hasText: "a.svg" })).toBeVisible();
  await gallery.getByText("drawing.zip").click();
  const link = await page.getByTestId("media-lightbox").getByRole("link").getAttribute("href");
  // An SVG opened from a blob of the app would run its script with the app's storage. As plain
  // bytes it can only be downloaded.
  expect(await page.evaluate(async (url) => (await (await fetch(url!)).blob()).type, link)).toBe(
    "application/octet-stream",
  );
  await page.getByTestId("button-close-lightbox").click();
  await page.getByRole("button", { name: "Back to conversation", exact: true }).click();

  await write(page, "Still here");
  await mal.waitFor(roomId, "Still here");
  await expect(row(page, "Still here")).toBeVisible();
  expect(await page.evaluate(() => localStorage.taken)).toBeUndefined();
  // Connections are counted rather than requests, because a preconnect opens one without asking
  // for anything.
  expect(secondServer.connections()).toBe(0);

  // The user's own clicks do lead out, and still not into the session.
  await view("linked.html", `<a href="${server}">Away</a><script>document.write("Origin " + origin)</script>`);
  await report.getByText("Away").click();
  await expect.poll(secondServer.connections).toBeGreaterThan(0);
  // The wait begins before the click, or the new tab could open unnoticed.
  const opened = page.context().waitForEvent("page", (tab) => tab.url().startsWith("blob:"));
  await page.getByTestId("button-file-viewer-browser").click();
  // "null" is the origin of a sandboxed frame, so even in a tab of its own the file has no share
  // in the app's storage.
  await expect((await opened).frameLocator("iframe").getByText("Origin null")).toBeVisible();
});

test("a long file shows without colours, which could take gigabytes", async ({ chat: { page, bo, roomId } }) => {
  const view = sendingAndViewing(page, bo, roomId);
  await view("short.js", "a = 1;\n");
  const colours = page.getByTestId("file-viewer-code").locator(".token");
  // Shows that the locator does find colours, without which the count of 0 below would prove
  // nothing.
  await expect(colours).not.toHaveCount(0);
  await view("long.js", "a = 1;\n".repeat(30_000));
  await expect(page.getByTestId("file-viewer")).toContainText("30000 lines");
  // Longer than colours may take.
  await page.waitForTimeout(4000);
  await expect(colours).toHaveCount(0);
});
