import type { Locator, Page } from "@playwright/test";
import type { IEvent } from "matrix-js-sdk";
import { type Account, callApi } from "../harness/accounts.ts";
import { findChromium } from "../harness/findChromium.ts";
import { expect, test as base } from "../harness/journey.ts";
import type { Person } from "../harness/person.ts";
import { roomPath } from "../harness/room.ts";

/** What a page has to do with calls, whichever code does it. */
interface CallRecord {
  connections: RTCPeerConnection[];
  captured: MediaStreamTrack[];
  /** What the call screen has said, for those who look too late. */
  said: string[];
}

declare global {
  interface Window {
    callRecord: CallRecord;
  }
}

/** Everybody has a stand-in microphone and camera, and allows their use. */
export const test = base.extend({
  launchOptions: ({ launchOptions }, provide) =>
    provide({
      ...launchOptions,
      // The headless shell has no microphone to stand in for.
      executablePath: findChromium(),
      args: [...(launchOptions.args ?? []), "--use-fake-device-for-media-stream"],
    }),
  newBrowser: async ({ newBrowser }, provide) => {
    await provide(async (options) => {
      const context = await newBrowser({ permissions: ["microphone", "camera"], ...options });
      await context.addInitScript(recordCalls);
      return context;
    });
  },
});

export { expect };

function recordCalls(): void {
  const record: CallRecord = { connections: [], captured: [], said: [] };
  window.callRecord = record;
  new MutationObserver(() => {
    const status = document.querySelector('[data-testid="text-call-status"]')?.textContent;
    if (status && status !== record.said.at(-1)) record.said.push(status);
  }).observe(document, { childList: true, subtree: true, characterData: true });
  window.RTCPeerConnection = class extends RTCPeerConnection {
    constructor(settings?: RTCConfiguration) {
      super(settings);
      record.connections.push(this);
    }
  };
  const devices = navigator.mediaDevices;
  const capture = devices.getUserMedia.bind(devices);
  devices.getUserMedia = async (constraints) => {
    const stream = await capture(constraints);
    record.captured.push(...stream.getTracks());
    return stream;
  };
  // What the SDK makes of a track closes with it, and must be closed like it.
  const clone = MediaStreamTrack.prototype.clone;
  MediaStreamTrack.prototype.clone = function () {
    const copy = clone.call(this);
    record.captured.push(copy);
    return copy;
  };
}

/** Packets of one kind that have come in over the page's running call. */
function packetsReceived(page: Page, kind: "audio" | "video"): Promise<number> {
  return page.evaluate(async (kind) => {
    const running = window.callRecord.connections.findLast(({ connectionState }) => connectionState === "connected");
    const reports = await running?.getStats();
    const incoming = [...(reports?.values() ?? [])].filter((one) => one.type === "inbound-rtp" && one.kind === kind);
    return incoming.reduce((sum, { packetsReceived }) => sum + packetsReceived, 0);
  }, kind);
}

/** Sound keeps arriving, and for a video call pictures that move. */
export async function expectMedia(page: Page, type: CallKind): Promise<void> {
  const player = page.getByTestId(type === "video" ? "video-remote" : "audio-remote");
  const playedTo = () => player.evaluate((element: HTMLMediaElement) => element.currentTime);
  for (const kind of type === "video" ? (["audio", "video"] as const) : (["audio"] as const)) {
    const before = await packetsReceived(page, kind);
    await expect.poll(() => packetsReceived(page, kind)).toBeGreaterThan(before + 20);
  }
  const before = await playedTo();
  await expect.poll(playedTo).toBeGreaterThan(before);
}

/** The microphones and cameras that the page holds open. */
export const devicesInUse = (page: Page): Promise<string[]> =>
  page.evaluate(() =>
    window.callRecord.captured.filter(({ readyState }) => readyState === "live").map(({ kind }) => kind),
  );

/** Whatever way the calls of these people went, nothing of them is left open. */
export async function expectHungUp(...people: Person[]): Promise<void> {
  for (const { page } of people) {
    expect(await devicesInUse(page)).toEqual([]);
    const open = () =>
      page.evaluate(
        () => window.callRecord.connections.filter(({ signalingState }) => signalingState !== "closed").length,
      );
    await expect.poll(open).toBe(0);
  }
}

type CallKind = "voice" | "video";

export async function openChat({ page }: Person, roomId: string): Promise<void> {
  await page.getByTestId(`room-${roomId}`).click();
  await expect(page.getByTestId("conversation")).toBeVisible();
}

/** From the open chat, until it rings at the other side. */
export async function call(caller: Person, callee: Person, type: CallKind): Promise<void> {
  await caller.page.getByTestId(`button-${type}-call`).click();
  await expect(callee.page.getByTestId("modal-incoming-call")).toContainText(`${caller.username} is calling you`);
}

export const status = ({ page }: Person): Locator => page.getByTestId("text-call-status");

/** The call says why it is over, and goes by itself: on a busy machine, before a journey gets to look. */
export async function endedWith({ page }: Person, text: string): Promise<void> {
  await expect.poll(() => page.evaluate(() => window.callRecord.said.at(-1))).toBe(text);
  await expect(page.getByTestId("screen-active-call")).toBeHidden();
  // The next call may end alike.
  await page.evaluate(() => (window.callRecord.said = []));
}

/** The latest events of a room as the server has them, without those of its state. */
export async function sentTo(origin: string, { accessToken }: Account, roomId: string): Promise<IEvent[]> {
  const path = `${roomPath(roomId)}/messages?dir=b&limit=30`;
  const { chunk } = await callApi<{ chunk: IEvent[] }>(origin, path, { method: "GET", token: accessToken });
  return chunk.toReversed().filter(({ state_key }) => state_key === undefined);
}
