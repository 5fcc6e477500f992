/*
 * Checks both classifiers on the same error at once, so that each row fixes whether the database
 * failed and whether that passes.
 */
import { expect, test } from "vitest";
import { isIndexedDbCorruption, isPassingDatabaseError } from "./databaseHealth.ts";

// The bare string contains a listed phrase, yet neither check matches: only the message of an
// Error is read.
test.each([
  [new Error("The DATABASE IS CORRUPT"), true, false],
  [new Error("DomException UnknownError (0): Internal error opening backing store"), true, false],
  [new Error("DomException QuotaExceededError (22): The quota has been exceeded"), true, true],
  [new Error("DomException UnknownError (0): Connection to Indexed Database server lost"), true, true],
  [new Error("The connection is closing"), false, false],
  ["database is corrupt", false, false],
])("%s: a database error %s, one that passes %s", (error, ofDatabase, passing) => {
  expect([isIndexedDbCorruption(error), isPassingDatabaseError(error)]).toEqual([ofDatabase, passing]);
});
