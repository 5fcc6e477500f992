// @vitest-environment-options {"url": "https://chat.example:8443/contacts"}
import { describe, expect, test, vi } from "vitest";
import { roomIdOfPath } from "./chatPath.ts";

// With the page address set above, this gives two different own hosts, app.example and
// chat.example:8443, so both branches of `isOwnHost` get tested.
vi.mock("../config.ts", () => ({ APP_CONFIG: { webAppUrl: "https://app.example" } }));

/**
 * Imported only once the mock is registered, so that links.ts reads the mocked address.
 */
const { addContactLink, chatShareLink, deepLinkPath, parseAddLink, parseChatLink } = await import("./links.ts");

describe("links that open the phone app", () => {
  // Host and path are joined before slashes are collapsed: "chats" and "//x/" give "/chats//x/",
  // then "/chats/x". The query is kept, the fragment dropped.
  test.each([
    ["wyndlark://sso-callback?loginToken=a%20b", "/sso-callback?loginToken=a%20b"],
    ["wyndlark://signin/claim", "/signin/claim"],
    ["wyndlark://chats//x/", "/chats/x"],
    ["wyndlark://chats/x#part", "/chats/x"],
    ["wyndlark://", "/"],
    ["https://app.example/chats", undefined],
    ["chats", undefined],
  ])("%s", (link, path) => expect(deepLinkPath(link)).toBe(path));
});

describe("links to chats and people", () => {
  const room = { kind: "room", id: "!room:example.org" };
  // The port counts: chat.example without 8443 is a foreign host. "%E0%A4%A" is a broken escape,
  // which must give undefined instead of throwing.
  test.each([
    ["https://app.example/chats/!room:example.org/", room],
    ["https://chat.example:8443/chats/%21room%3Aexample.org?event=$e#x", room],
    ["https://app.example/chats/!newer", { kind: "room", id: "!newer" }],
    ["https://chat.example/chats/!room:example.org", undefined],
    ["https://elsewhere.example/chats/!room:example.org", undefined],
    ["https://app.example/chats/!room:example.org/more", undefined],
    ["https://app.example/chats/%E0%A4%A", undefined],
    ["https://app.example/chats/@alice:example.org", undefined],
    ["https://matrix.to/#/@alice:example.org?via=example.org", { kind: "user", id: "@alice:example.org" }],
    ["https://matrix.to/#/!room:example.org/$event", room],
    ["https://matrix.to/#/#alias:example.org", undefined],
    ["https://matrix.to.example/#/@alice:example.org", undefined],
    ["https://matrix.to/#/%E0%A4%A", undefined],
  ])("%s", (link, target) => expect(parseChatLink(link)).toEqual(target));
});

// Unlike `parseChatLink`, `roomIdOfPath` accepts further segments after the room. "constructor"
// decodes well but lacks the leading "!".
test.each([
  ["/chats/%21room%3Aexample.org/more", "!room:example.org"],
  ["/chats/%E0%A4%A", undefined],
  ["/chats/constructor", undefined],
])("the path %s is that of the chat %s", (path, roomId) => expect(roomIdOfPath(path)).toBe(roomId));

describe("links that add a contact", () => {
  // Host and name are lowercased before they are checked. A query doesn't fit the pattern, and "+"
  // is outside the characters allowed in a localpart.
  test.each([
    ["https://app.example/add/Alice", "@alice:example.org"],
    [" chat.example:8443/add/alice/ ", "@alice:example.org"],
    ["HTTP://APP.EXAMPLE/ADD/alice", "@alice:example.org"],
    ["https://app.example/add/alice?from=x", undefined],
    ["https://app.example/add/a+b", undefined],
    ["https://elsewhere.example/add/alice", undefined],
    ["alice", undefined],
  ])("%s", (text, userId) => expect(parseAddLink(text, "example.org")).toBe(userId));
});

test("what the app shares, it recognises", () => {
  // The link carries only "alice", so the server name has to be passed in to get the full ID back.
  expect(parseAddLink(addContactLink("@alice:example.org"), "example.org")).toBe("@alice:example.org");
  expect(parseChatLink(chatShareLink("!room:example.org"))).toEqual({ kind: "room", id: "!room:example.org" });
});
