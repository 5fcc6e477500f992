import { isRecord } from "../../app/values/isRecord.ts";
import { readUnsentRecord, removeUnsentRecord, writeUnsentRecord } from "./unsentRecords.ts";

/**
 * What a user asked the server to make last, until they have it. The answer can get lost, and so can the page: by what
 * they had before, the next try for the same tells what the server has made since.
 */
export function lastTry(userId: string, what: "agent" | "group", wanted: string) {
  /** The IDs of what there was before. Nothing if the last try was for something else. */
  function knownBefore(): ReadonlySet<string> | undefined {
    const kept = readUnsentRecord("wyndlark_tries", userId, what);
    if (!isRecord(kept) || kept.wanted !== wanted || !Array.isArray(kept.before)) return undefined;
    return new Set(kept.before.map(String));
  }
  return {
    knownBefore,
    begin(before: ReadonlySet<string>): void {
      writeUnsentRecord("wyndlark_tries", userId, what, { wanted, before: [...before] });
    },
    end(): void {
      if (knownBefore()) removeUnsentRecord("wyndlark_tries", userId, what);
    },
  };
}
