import type { Locator, Page } from "@playwright/test";
import { expect } from "../harness/journey.ts";
import type { Person } from "../harness/person.ts";
import { unsentCount } from "../sending/chatOfTwo.ts";
import type { Place, Step } from "./planDay.ts";

/** In every text and file of the encrypted rooms, and nowhere else. */
export const SECRET = "samphirecove";

export interface ChatWithThreads {
  id: string;
  threads: { rootId: string; text: string }[];
}

/** A message or an edit that left the input box and stood in the chat. */
export interface Accepted {
  number: number;
  sender: string;
  text: string;
  roomId: string;
  threadId?: string;
  /** The number of the message that it edits. */
  target?: number;
}

/** An outage, and what the app needs to get over it. */
const PATIENCE_MS = 90_000;
const SHORT_MS = 3000;

/** What the device keeps in clear on purpose, until it is sent. */
const UNSENT = ["wyndlark_drafts:", "wyndlark_outbox:", "wyndlark_unsent_files:"];

const beginningOf = (number: number) => `No. ${number}, ${SECRET}`;

/** Somebody who writes in the app, come what may. */
export class Writer {
  readonly accepted: Accepted[] = [];
  /** Uncaught errors, and where in the browser's storage or console the secret stood although it must not. */
  readonly faults: string[] = [];
  private page: Page;
  private offline = false;
  private readonly person: Person;
  private readonly chats: ChatWithThreads[];

  constructor(person: Person, chats: ChatWithThreads[]) {
    this.person = person;
    this.chats = chats;
    this.page = person.page;
    this.listen();
  }

  async do(step: Step): Promise<void> {
    if (step.kind === "reload") await this.openAnew();
    else if (step.kind === "reopen") await this.openAnew("in a new tab");
    else if (step.kind === "edit") await this.edit(step.number, step.place, step.target);
    else await this.write(step);
  }

  setOffline(offline: boolean): Promise<void> {
    this.offline = offline;
    return this.page.context().setOffline(offline);
  }

  async untilAllSent(): Promise<void> {
    await expect
      .poll(() => unsentCount(this.page), { message: `left to send for ${this.person.username}`, timeout: 180_000 })
      .toBe(0);
    await this.searchStorage([]);
  }

  /** The numbers of the last messages, as the screen shows them. */
  async latestOnScreen(place: Place, count: number): Promise<number[]> {
    const texts = await (await this.open(place)).locator(".bubble").allTextContents();
    return texts
      .flatMap((text) => /No\. (\d+),/.exec(text)?.[1] ?? [])
      .map(Number)
      .slice(-count);
  }

  private async write({ kind, number, place }: Extract<Step, { kind: "text" | "file" }>): Promise<void> {
    const pane = await this.open(place);
    const box = pane.getByTestId("input-message");
    const text = beginningOf(number) + (kind === "file" ? ".txt" : "");
    if (kind === "text") {
      await box.fill(text);
    } else {
      const file = { name: text, mimeType: "text/plain", buffer: Buffer.from(`Inside ${text}`) };
      await pane.locator("form.composer input[type=file]").setInputFiles(file);
      await expect(pane.getByTestId("waiting-attachment")).toHaveCount(1, { timeout: PATIENCE_MS });
    }
    await box.press("Enter");
    await expect(box).toHaveValue("");
    await expect(this.bubble(pane, number)).toHaveCount(1);
    this.accept(number, text, place);
  }

  private async edit(number: number, place: Place, target: number): Promise<void> {
    const before = this.accepted.findLast((message) => (message.target ?? message.number) === target)?.text ?? "";
    const text = `${beginningOf(target)}, edit ${number}`;
    const menu = this.page.getByRole("dialog", { name: "Message actions" });
    let pane = await this.open(place);
    // Other rows come in meanwhile, and a click may hit one of them.
    await expect(async () => {
      if (await menu.isVisible()) await this.page.keyboard.press("Escape");
      pane = await this.open(place);
      const click = { button: "right", position: { x: 5, y: 12 }, timeout: SHORT_MS } as const;
      // Nothing that is unsent can be edited.
      const sent = pane.locator('.timeline-row[data-event-id^="$"]').filter({ has: this.bubble(this.page, target) });
      await sent.waitFor({ timeout: PATIENCE_MS });
      await this.bubble(pane, target).click(click);
      await menu.getByText("Edit", { exact: true }).click({ timeout: SHORT_MS });
      await expect(pane.getByTestId("input-message")).toHaveValue(before, { timeout: SHORT_MS });
    }).toPass({ timeout: PATIENCE_MS });

    const box = pane.getByTestId("input-message");
    await box.fill(text);
    await box.press("Enter");
    await expect(box).toHaveValue("");
    await expect(this.bubble(pane, target)).toContainText(text);
    this.accept(number, text, place, target);
  }

  private accept(number: number, text: string, place: Place, target?: number): void {
    const { id: roomId, threads } = this.chatOf(place);
    const threadId = place.thread === undefined ? undefined : threads[place.thread]?.rootId;
    this.accepted.push({ number, sender: this.person.userId, text, roomId, threadId, target });
  }

  /** The pane of a chat or a thread, opened as a user does. */
  private async open(place: Place): Promise<Locator> {
    const { page } = this;
    const { id, threads } = this.chatOf(place);
    const chat = page.locator(`[data-testid="conversation"][data-room-id="${id}"]`);
    const thread = place.thread === undefined ? undefined : threads[place.thread];
    const side = page.locator("section.side.threads", { has: page.locator(`[data-root-id="${thread?.rootId}"]`) });
    const wanted = thread ? side : chat;
    if (await wanted.isVisible()) return wanted;
    await expect(async () => {
      if (!(await chat.isVisible())) await page.getByTestId(`room-${id}`).click({ timeout: SHORT_MS });
      await expect(chat).toBeVisible({ timeout: SHORT_MS });
      if (thread && !(await side.isVisible())) {
        const list = page.getByTestId("threads-list");
        if (!(await list.isVisible())) await page.getByTestId("button-toggle-threads").click({ timeout: SHORT_MS });
        await list.getByRole("button", { name: thread.text }).click({ timeout: SHORT_MS });
      }
      await expect(wanted).toBeVisible({ timeout: SHORT_MS });
    }).toPass({ timeout: PATIENCE_MS });
    return wanted;
  }

  private async openAnew(inNewTab?: "in a new tab"): Promise<void> {
    await this.untilFilesAreKept();
    await this.searchStorage(UNSENT);
    const address = this.page.url();
    if (inNewTab) {
      const context = this.page.context();
      await this.page.close();
      this.page = await context.newPage();
      this.listen();
      // A tab that was just being made when the network came back has missed that.
      await context.setOffline(this.offline);
    }
    // Without a network there is no page either.
    await expect(() => this.page.goto(address, { timeout: 20_000 })).toPass({ timeout: PATIENCE_MS });
  }

  /** A file is accepted once the device has its bytes, some milliseconds after its row. */
  private async untilFilesAreKept(): Promise<void> {
    const unkept = () =>
      this.page.evaluate(async () => {
        const notes = Object.keys(localStorage).filter((key) => key.startsWith("wyndlark_unsent_files:"));
        if (notes.length === 0) return [];
        const opening = indexedDB.open("wyndlark-unsent-attachments");
        await new Promise((resolve) => opening.addEventListener("success", resolve));
        const keys = opening.result.transaction("attachments").objectStore("attachments").getAllKeys();
        await new Promise((resolve) => keys.addEventListener("success", resolve));
        opening.result.close();
        return notes.filter((note) => !keys.result.some((txnId) => note.endsWith(`:${String(txnId)}`)));
      });
    await expect.poll(unkept).toEqual([]);
  }

  private async searchStorage(allowed: string[]): Promise<void> {
    const items = await this.page.evaluate(() => Object.entries(localStorage));
    for (const [key, value] of items) {
      if (!`${key} ${value}`.includes(SECRET) || allowed.some((beginning) => key.startsWith(beginning))) continue;
      this.faults.push(`local storage: ${key} = ${value.slice(0, 400)}`);
    }
  }

  private listen(): void {
    this.page.on("console", (line) => {
      if (line.text().includes(SECRET)) this.faults.push(`console: ${line.text().slice(0, 400)}`);
    });
    this.page.on("pageerror", (error) => this.faults.push(`uncaught: ${error.stack}`));
  }

  private bubble(pane: Locator | Page, number: number): Locator {
    return pane.locator(".bubble", { hasText: beginningOf(number) });
  }

  private chatOf({ room }: Place): ChatWithThreads {
    const chat = this.chats[room];
    if (!chat) throw new Error(`There is no chat ${room}`);
    return chat;
  }
}
