import type { Locator, Page } from "@playwright/test";
import type { Interceptor, LoggedRequest } from "../../deployment/front/requestLog.ts";
import { test as base, expect } from "../harness/journey.ts";
import type { Peer } from "../harness/peer.ts";

interface ChatOfTwo {
  /** Ann's, with the chat open. */
  page: Page;
  /** Has no page: what he reads is what arrived. */
  bo: Peer;
  roomId: string;
}

interface Fixtures {
  encrypted: boolean;
  chat: ChatOfTwo;
  /** Like the front's `intercept`, and undone at the end of the journey. */
  fault: (interceptor: Interceptor) => () => void;
}

export const test = base.extend<Fixtures>({
  encrypted: [true, { option: true }],
  chat: async ({ person, peer, room, encrypted }, provide) => {
    const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
    const roomId = await room([ann, bo], { name: "Harbour", encrypted });
    await ann.page.getByTestId(`room-${roomId}`).click();
    await bo.say(roomId, "Ahoy");
    await expect(row(ann.page, "Ahoy")).toBeVisible();
    await provide({ page: ann.page, bo, roomId });
  },
  fault: async ({ front }, provide) => {
    const undos: (() => void)[] = [];
    await provide((interceptor) => {
      const undo = front.intercept(interceptor);
      undos.push(undo);
      return undo;
    });
    for (const undo of undos) undo();
  },
});

export const isSend = ({ method, path }: LoggedRequest): boolean => method === "PUT" && path.includes("/send/");
export const isUpload = ({ method, path }: LoggedRequest): boolean => method === "POST" && path.includes("v3/upload");

export const rows = (within: Page | Locator): Locator => within.getByTestId("message-bubble");
export const row = (within: Page | Locator, text: string): Locator => rows(within).filter({ hasText: text }).last();

/** Into the last box on the page: the thread's, when one is open. */
export async function write(page: Page, ...texts: string[]): Promise<void> {
  for (const text of texts) {
    await page.getByTestId("input-message").last().fill(text);
    await page.getByTestId("input-message").last().press("Enter");
  }
}

export async function attach(page: Page, ...files: { name: string; mimeType: string; buffer: Buffer }[]) {
  await page.locator("form.composer input[type=file]").last().setInputFiles(files);
  await expect(page.getByTestId("waiting-attachment")).toHaveCount(files.length);
}

export const textFile = (name: string) => ({ name, mimeType: "text/plain", buffer: Buffer.from(`Inside ${name}`) });

export async function choose(page: Page, text: string, action: string | RegExp): Promise<void> {
  // At the edge: a link in the text keeps the browser's own menu.
  await row(page, text)
    .locator(".bubble")
    .click({ button: "right", position: { x: 5, y: 12 } });
  await page.getByRole("dialog", { name: "Message actions" }).getByText(action, { exact: true }).click();
}

export async function pressDelete(page: Page, text: string): Promise<void> {
  await choose(page, text, /^Delete/);
  await page
    .getByRole("dialog")
    .getByRole("button", { name: /^Delete/ })
    .click();
}

export async function deleteRow(page: Page, text: string): Promise<void> {
  await pressDelete(page, text);
  await expect(row(page, text)).toBeHidden();
}

/** All that Bo reads after his own greeting, a reply without its quote; and nothing is left to send. */
export async function expectArrived({ page, bo, roomId }: ChatOfTwo, texts: string[]): Promise<void> {
  const read = async () => (await bo.texts(roomId)).slice(1).map((text) => text.replace(/^> .*\n\n/s, ""));
  await expect.poll(read, { timeout: 45_000 }).toEqual(texts);
  await expect.poll(() => unsentCount(page)).toBe(0);
  expect(await read()).toEqual(texts);
}

/** Texts and files that the device keeps for sending. */
export function unsentCount(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const texts = Object.keys(localStorage).filter((key) => key.startsWith("wyndlark_outbox:")).length;
    const opening = indexedDB.open("wyndlark-unsent-attachments");
    await new Promise((resolve) => opening.addEventListener("success", resolve));
    const files = opening.result.transaction("attachments").objectStore("attachments").count();
    await new Promise((resolve) => files.addEventListener("success", resolve));
    opening.result.close();
    return texts + files.result;
  });
}
