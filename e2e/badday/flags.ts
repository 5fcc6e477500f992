/*
 * Turns the flags of one chat on and off and knows which should be set. A random change goes
 * through turn, which records it first; it is then made either in the page by the app's own
 * controls or with a peer's client. readFlags gets the same kind of list from what a page shows,
 * to be held against listed().
 */
import type { Page } from "@playwright/test";
import { EventType } from "matrix-js-sdk";
import { FOLDERS_EVENT_TYPE } from "../../src/rooms/folders/chatFolders.ts";
import type { Peer } from "../harness/peer.ts";
import { expect } from "../harness/journey.ts";
import { chooseAction, rowOf } from "../list/chatList.ts";
import { type Chance, pickFrom } from "./chance.ts";

/**
 * Both listed() and readFlags filter this array, so their results have the same order, whatever
 * the order of the changes, and can be compared as they are.
 */
const FLAGS = ["pinned", "muted", "unread", "in the folder"] as const;
type Flag = (typeof FLAGS)[number];

const FOLDER = "Work";
const ACTIONS: Record<Exclude<Flag, "in the folder">, [set: string, clear: string]> = {
  pinned: ["Pin", "Unpin"],
  muted: ["Mute", "Unmute"],
  unread: ["Mark as unread", "Mark as read"],
};

/** What a user sets for one chat, which nobody opens, at random on two devices. */
export class Flags {
  private readonly set = new Set<Flag>();
  private readonly chance: Chance;
  private readonly elsewhere: Peer;
  readonly roomId: string;

  constructor(chance: Chance, elsewhere: Peer, roomId: string) {
    this.chance = chance;
    this.elsewhere = elsewhere;
    this.roomId = roomId;
  }

  listed(): Flag[] {
    return FLAGS.filter((flag) => this.set.has(flag));
  }

  /** Also in the first moments after a start: the page may show the flags of its last visit then. */
  async changeInPage(page: Page, limitMs: number): Promise<string> {
    // Has to come before turn, which changes what listed() gives. It also makes sure that the menu
    // can offer the action meant: "Unpin" needs a page that knows of the pin.
    await expect.poll(() => readFlags(page, this.roomId), { timeout: limitMs }).toEqual(this.listed());
    const { flag, on } = this.turn();
    if (flag === "in the folder") {
      await rowOf(page, this.roomId).click({ button: "right" });
      await page.getByTestId("button-chat-folders").click();
      await page.getByRole("checkbox", { name: FOLDER }).setChecked(on);
      await page.getByRole("button", { name: "Done" }).click();
    } else {
      await chooseAction(page, this.roomId, ACTIONS[flag][on ? 0 : 1]);
    }
    return `${flag} in the page: ${on}`;
  }

  async changeElsewhere(): Promise<string> {
    const { flag, on } = this.turn();
    const { roomId } = this;
    const { client } = this.elsewhere;
    if (flag === "pinned")
      await (on ? client.setRoomTag(roomId, "m.favourite", {}) : client.deleteRoomTag(roomId, "m.favourite"));
    if (flag === "muted") await client.setRoomMutePushRule("global", roomId, on);
    if (flag === "unread") await client.setRoomAccountData(roomId, EventType.MarkedUnread, { unread: on });
    if (flag === "in the folder") await this.writeFolder(on);
    return `${flag} on another device: ${on}`;
  }

  async writeFolder(inside: boolean): Promise<void> {
    // Account data is replaced as a whole, so this one folder becomes the full list of folders.
    const folder = { id: "work", name: FOLDER, rooms: inside ? [this.roomId] : [] };
    await this.elsewhere.client.setAccountDataRaw(FOLDERS_EVENT_TYPE, { folders: [folder] });
  }

  private turn(): { flag: Flag; on: boolean } {
    const flag = pickFrom(this.chance, FLAGS);
    // delete tells whether the flag was set: if "muted" was, it is now gone and on is false; if
    // not, on is true and it is added.
    const on = !this.set.delete(flag);
    if (on) this.set.add(flag);
    return { flag, on };
  }
}

export async function readFlags(page: Page, roomId: string): Promise<Flag[]> {
  const row = rowOf(page, roomId);
  // isVisible doesn't wait, so this is a snapshot, and a page that is still loading may give other
  // flags; callers read again until it fits.
  const shown: Record<Exclude<Flag, "in the folder">, boolean> = {
    pinned: await row.getByRole("img", { name: "Pinned" }).isVisible(),
    muted: await row.getByRole("img", { name: "Muted" }).isVisible(),
    // A muted chat has no badge.
    unread: await page.locator(".chat-row.unread").and(row).isVisible(),
  };
  await page.getByRole("tab", { name: FOLDER }).click();
  const isInFolder = await row.isVisible();
  // Back to the full list, as the row may be missing from the folder and the next reading or click
  // needs it.
  await page.getByTestId("folder-chip-all").click();
  return FLAGS.filter((flag) => (flag === "in the folder" ? isInFolder : shown[flag]));
}
