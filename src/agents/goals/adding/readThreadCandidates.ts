/*
 * Pages through a goal's thread, decrypts what it gets and keeps the messages with a file or a
 * link, each with the same reason attached. It stops at the last page, at the page limit or at the
 * first error, and returns what it has by then.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { fetchEventPage } from "../../../app/client/events/eventPages.ts";
import { toClearEvent } from "../../../app/client/events/fetchedEvents.ts";
import { translate } from "../../../text/translate.ts";
import { type GoalCandidate, hasFileOrLink, toGoalCandidate } from "./goalCandidate.ts";

const PAGE_SIZE = 50;
/**
 * With 50 events a page, at most 200 are looked at, however long the thread is.
 */
const MAX_PAGES = 4;

/** The newest files and links in a goal's own messages. Never fails: what was found until then is suggested. */
export async function readThreadCandidates(
  client: MatrixClient,
  roomId: string,
  rootId: string,
): Promise<GoalCandidate[]> {
  const found: GoalCandidate[] = [];
  const why = translate("goals.add.inThread");
  let from: string | undefined;
  try {
    for (let page = 0; page < MAX_PAGES; page += 1) {
      const { chunk = [], next_batch: next } = await fetchEventPage(
        client,
        { roomId, rootId },
        { limit: PAGE_SIZE, from },
      );
      const raw = chunk.filter((event) => event !== null);
      // Decrypted together but handled in the page's order. If one of them rejects, this page adds
      // nothing, while the finds of earlier pages stay.
      for (const event of await Promise.all(raw.map((each) => toClearEvent(client, roomId, each)))) {
        if (event.isRedacted() || event.getType() !== "m.room.message") continue;
        // A missing ID becomes an empty string, which toGoalCandidate turns down.
        const [id, sender] = [event.getId() ?? "", event.getSender() ?? ""];
        const candidate = toGoalCandidate(id, sender, event.getTs(), event.getContent(), why);
        if (candidate && hasFileOrLink(candidate)) found.push(candidate);
      }
      // No token means that this was the last page.
      if (!next) break;
      from = next;
    }
  } catch (error) {
    console.warn("[goals] Couldn't read all of the goal's messages:", error);
  }
  return found;
}
