/*
 * Checks how found messages become hits and how a long text is cut down to a snippet. The events
 * are built by hand, with small numbers as timestamps, so that their age is easy to compare.
 */
import { MatrixEvent, SearchResult } from "matrix-js-sdk";
import { EventContext } from "matrix-js-sdk/lib/models/event-context.js";
import { expect, test } from "vitest";
import { mergeSearchResults } from "./searchHits.ts";
import { searchSnippet } from "./searchSnippet.ts";

function found(id: string, sender: string, time: number, content: object): SearchResult {
  const raw = { event_id: id, room_id: "!a:x", type: "m.room.message", sender, origin_server_ts: time, content };
  return new SearchResult(1, new EventContext(new MatrixEvent(raw)));
}

const edit = (body: string) => ({
  "m.new_content": { body },
  "m.relates_to": { rel_type: "m.replace", event_id: "$reply" },
});
const reply = found("$reply", "@ann:x", 1, {
  body: "old",
  "m.relates_to": { rel_type: "m.thread", event_id: "$root" },
});
const own = found("$own", "@ann:x", 2, edit("new"));
/**
 * The newest of the three, at 3, but from another sender: its age must not let it win.
 */
const forged = found("$forged", "@mal:x", 3, edit("forged"));

test.each([
  ["its own edit", [own, reply], "new"],
  ["its own edit, found later", [reply, own], "new"],
  ["somebody else's edit", [forged, reply], "old"],
  ["both", [forged, own, reply], "new"],
])("a reply and %s are one hit, still in its thread", (_name, results, body) => {
  expect(mergeSearchResults([], { results })).toMatchObject([
    { eventId: "$reply", sender: "@ann:x", body, threadId: "$root" },
  ]);
});

// Unbroken letters are cut 30 characters before the match, and six times five characters of "word
// " make 30 too. The 38 letters b stay whole, although that keeps 39 characters with the space.
test.each([
  ["**near**  the\nNeedle", "near the Needle"],
  [`${"a".repeat(60)} ${"b".repeat(38)} needle`, `…${"b".repeat(38)} needle`],
  [`${"a".repeat(100)}needle`, `…${"a".repeat(30)}needle`],
  [`${"word ".repeat(3000)}needle`, `…${"word ".repeat(6)}needle`],
])("a snippet begins shortly before its match (%#)", (body, snippet) => {
  expect(searchSnippet(body, "needle")).toBe(snippet);
});
