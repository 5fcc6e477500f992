import { pause } from "../../app/waiting/pause.ts";
import { ownMessages } from "./own/ownMessages.ts";

const LOOK_EVERY_MS = 100;

const isUnderWay = () =>
  [...ownMessages.values()].some(({ row }) => row.sendStatus === "queued" || row.sendStatus === "sending");

/** Waits until what the user has just sent is out. Nobody waits for what has failed. */
export async function finishSending(limitMs: number): Promise<void> {
  for (const end = Date.now() + limitMs; isUnderWay() && Date.now() < end;) await pause(LOOK_EVERY_MS);
}
