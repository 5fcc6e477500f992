import { dropDatabase } from "../../app/storage/openDatabase.ts";
import {
  hasHistoryDatabases,
  historyDbName,
  historyDbs,
  signedOutHistoryUsers,
} from "../../model/messages/history/historyDatabase.ts";
import { forgetHistoryState } from "./keptHistoryState.ts";

/** Deletes what is kept of a user's chats. Never fails, and doesn't wait for another tab that holds the database. */
export async function forgetKeptHistory(userId: string | null | undefined): Promise<void> {
  if (!userId || !hasHistoryDatabases()) return;
  signedOutHistoryUsers.add(userId);
  forgetHistoryState(userId);
  const open = historyDbs.get(userId);
  historyDbs.delete(userId);
  open?.then((database) => database.close()).catch(() => undefined);
  await dropDatabase(historyDbName(userId));
}

/** For a user who signs in on the page that finished the clearing of their last session. */
export function allowKeptHistory(userId: string): void {
  signedOutHistoryUsers.delete(userId);
}
