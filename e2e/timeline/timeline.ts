import type { Locator, Page } from "@playwright/test";
import { type Account, callApi } from "../harness/accounts.ts";
import { expect, test as base } from "../harness/journey.ts";
import type { Peer } from "../harness/peer.ts";
import { roomPath } from "../harness/room.ts";

/** A plain room of `account` and Bo, to be filled before the user signs in. */
interface Harbour {
  bo: Peer;
  roomId: string;
  /** A picture that doesn't tell its size, so that its row changes its height when it has loaded. */
  picture(): Promise<object>;
  /** Signs the user in and opens the room. */
  enter(): Promise<Page>;
}

export const test = base.extend<{ harbour: Harbour }>({
  harbour: async ({ account, person, peer, room, page: blank }, provide) => {
    const bo = await peer("bo");
    const roomId = await room([bo, account], { name: "Harbour", encrypted: false });
    const bytes = await blank.screenshot({ clip: { x: 0, y: 0, width: 200, height: 260 } });
    const picture = async () => ({
      msgtype: "m.image",
      body: "a.png",
      ...(await bo.upload(roomId, bytes, "image/png")),
    });
    const enter = async () => {
      const { page } = await person(account);
      await openChat(page, roomId);
      return page;
    };
    await provide({ bo, roomId, picture, enter });
  },
});

export const scroller = (page: Page) => page.getByTestId("timeline-scroll");
export const rowOf = (page: Page, eventId = "") => scroller(page).locator(`[data-event-id="${eventId}"]`);

export async function openChat(page: Page, roomId: string): Promise<void> {
  await page.getByTestId(`room-${roomId}`).click();
  await expect(scroller(page)).toBeVisible();
}

/** As when the user turns to another window, and back. */
export async function setFocus(page: Page, focused: boolean): Promise<void> {
  await page.evaluate((focused) => {
    document.hasFocus = () => focused;
    dispatchEvent(new Event(focused ? "focus" : "blur"));
  }, focused);
}

/** "Note 0", "Note 1" and so on, or other contents where `special` gives some. Answers with the IDs. */
export async function fill(
  peer: Peer,
  roomId: string,
  count: number,
  special?: (index: number) => object | false | undefined,
) {
  const ids: string[] = [];
  for (let index = 0; index < count; index += 1) {
    ids.push(await peer.send(roomId, (await special?.(index)) || { msgtype: "m.text", body: `Note ${index}` }));
  }
  return ids;
}

/** The chat is read up to a message. */
export async function markRead(origin: string, { accessToken: token }: Account, roomId: string, eventId = "") {
  await callApi(origin, `${roomPath(roomId)}/receipt/m.read/${encodeURIComponent(eventId)}`, { token });
}

/** Turns the wheel over the list, and waits until it has come to rest. */
export async function wheel(page: Page, pixels: number): Promise<void> {
  await scroller(page).hover({ position: { x: 8, y: 200 } });
  await page.mouse.wheel(0, pixels);
  await scroller(page).evaluate(async (list) => {
    for (let still = 0, top = -1; still < 5; top = list.scrollTop) {
      await new Promise(requestAnimationFrame);
      still = list.scrollTop === top ? still + 1 : 0;
    }
  });
}

export async function topOf(element: Locator): Promise<number> {
  return await element.evaluate((node) => node.getBoundingClientRect().top);
}

export async function firstRowInView(page: Page): Promise<Locator> {
  const id = await scroller(page).evaluate((list) => {
    const rows = [...list.querySelectorAll("[data-event-id]")];
    return rows
      .find((row) => row.getBoundingClientRect().top >= list.getBoundingClientRect().top)
      ?.getAttribute("data-event-id");
  });
  return rowOf(page, id ?? "");
}

/** Measures an element in every frame, last thing before the paint. The answer tells how far it ever was from where it began. */
export async function watchForJumps(element: Locator): Promise<() => Promise<number>> {
  const watch = await element.evaluateHandle((node) => {
    const start = node.getBoundingClientRect().top;
    const state = { furthest: 0, running: true };
    const probe = document.body.appendChild(document.createElement("div"));
    probe.style.cssText = "position: fixed; top: 0; height: 1px";
    new ResizeObserver(() => {
      state.furthest = Math.max(state.furthest, Math.abs(node.getBoundingClientRect().top - start));
    }).observe(probe);
    requestAnimationFrame(function tick() {
      probe.style.width = probe.style.width === "1px" ? "2px" : "1px";
      if (state.running) requestAnimationFrame(tick);
    });
    return state;
  });
  return () =>
    watch.evaluate(async (state) => {
      await new Promise(requestAnimationFrame);
      await new Promise(requestAnimationFrame);
      state.running = false;
      return state.furthest;
    });
}

/** A promise for interceptors to wait on. */
export function gate(): { opened: Promise<undefined>; open(): void } {
  const { promise, resolve } = Promise.withResolvers<undefined>();
  return { opened: promise, open: () => resolve(undefined) };
}
