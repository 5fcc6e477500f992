/*
 * Checks which events count as a request for keys, and which earlier reply is picked for one. The
 * replies are built by hand in one list, newest first, and the cases differ in the request alone.
 */
import { MatrixEvent } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { findEarlierKeyReply, isKeyRequest } from "./keyReplies.ts";

const BACKUP = "com.wyndlark.agent_backup_key";
const SIGNING = "com.wyndlark.agent_signing_keys";
const AGENT = "@scout:x";
const ME = "@me:x";

const event = (type: string, content: object, sender = AGENT) => new MatrixEvent({ type, content, sender });

test.each([
  [
    "the newest key of the version, and only its fields",
    `${BACKUP}_request`,
    { version: "3" },
    { version: "3", key: "new" },
  ],
  ["no key of another version", `${BACKUP}_request`, { version: "4" }, undefined],
  ["the newest whole bundle", `${SIGNING}_request`, {}, { bundle: { master: "m" } }],
  ["nothing for another request", "constructor", {}, undefined],
])("%s", (_what, type, request, content) => {
  // For version "3" the search passes over the first reply, whose sender isn't in the list, and
  // the second, whose key is a number. The third fits, and loses its extra field. For the signing
  // keys, the bundle that is a text is passed over in the same way.
  const newestFirst = [
    event(BACKUP, { version: "3", key: "foreign" }, "@mal:x"),
    event(BACKUP, { version: "3", key: 7 }),
    event(BACKUP, { version: "3", key: "new", extra: "secret" }, ME),
    event(BACKUP, { version: "2", key: "older" }),
    event(BACKUP, { version: "3", key: "old" }),
    event(SIGNING, { bundle: "text" }),
    event(SIGNING, { bundle: { master: "m" }, extra: 1 }),
  ];
  expect(findEarlierKeyReply(newestFirst, [AGENT, ME], event(type, request))?.content).toEqual(content);
});

// "toString" is a name that plain objects inherit; a Map finds nothing under it.
test.each([
  [`${BACKUP}_request`, { version: "3" }, true],
  [`${BACKUP}_request`, {}, false],
  [`${BACKUP}_request`, { version: { toString: "3" } }, false],
  [`${SIGNING}_request`, { version: [] }, true],
  ["toString", {}, false],
])("%s with %j asks for keys: %s", (type, content, expected) => {
  expect(isKeyRequest(event(type, content))).toBe(expected);
});
