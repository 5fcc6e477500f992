import { setTimeout as sleep } from "node:timers/promises";
import { userIdOf } from "../deployment/homeserver/synapseConfig.ts";
import { Peer } from "../e2e/harness/peer.ts";
import { BUSY_ACCOUNT, busyAccount, ROOM_COUNT } from "./busyAccount.ts";
import { frameFigures, frameWork } from "./frameWork.ts";
import { signInBusyAccount } from "./keptSession.ts";
import type { Figure } from "./report.ts";
import { type Bench, setStage } from "./stage.ts";

const WRITER = "colleague-2";
const PER_SECOND = 20;
const SECONDS = 10;
const RUNS = 3;

/** The chat list while a colleague writes into one room after another, plain and encrypted, each rising to the top. */
export async function busyList(bench: Bench): Promise<Figure[]> {
  const { homeserver, newBrowser } = await setStage(bench, busyAccount);
  const page = await signInBusyAccount(await newBrowser());
  const colleague = { ...BUSY_ACCOUNT, username: WRITER, userId: userIdOf(WRITER) };
  const account = { ...colleague, accessToken: "", deviceId: "" };
  const writer = bench.started.adopt(await Peer.start(homeserver.url, account), (peer) => peer.stop());
  const roomIds = writer.client.getRooms().map(({ roomId }) => roomId);
  const shown = (text: string) => page.getByTestId("chat-list").getByText(text).waitFor();

  // Not counted: the first message of an encrypted room brings its key.
  for (const roomId of roomIds) await writer.say(roomId, `Hello ${roomId}`);
  await shown(`Hello ${roomIds.at(-1)}`);

  const runs: number[][] = [];
  const lags: number[] = [];
  for (let run = 1; run <= RUNS; run++) {
    const flood = async () => {
      const sending = Array.from({ length: PER_SECOND * SECONDS }, async (_, count) => {
        await sleep((count * 1000) / PER_SECOND);
        await writer.say(roomIds[count % roomIds.length] ?? "", `**News** ${count} of round ${run}`);
      });
      const dueAt = performance.now() + SECONDS * 1000;
      await Promise.all(sending);
      await writer.say(roomIds[0] ?? "", `End of round ${run}`);
      await shown(`End of round ${run}`);
      lags.push(performance.now() - dueAt);
    };
    runs.push(await frameWork(page, flood));
  }
  const title = `${ROOM_COUNT} rooms, ${PER_SECOND} messages a second`;
  return [
    ...frameFigures(title, runs),
    // A server that can't keep the pace would make the frames look better than they are.
    { title: `${title}: the last one is late by`, app: lags, unit: "ms", bound: 1000 },
  ];
}
