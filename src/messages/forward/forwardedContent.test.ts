/*
 * Checks when a forwarded copy carries formatted_body. Marks in the device storage decide whose
 * text counts as Markdown, so they are written anew, with a matching client, before each case.
 * Every row first confirms that reading of the text, then compares the copy's body and markup.
 */
import { createClient } from "matrix-js-sdk";
import { afterEach, beforeEach, expect, test } from "vitest";
import { setActiveClient } from "../../app/client/clientState.ts";
import { deviceStorage } from "../../app/storage/quietStorage.ts";
import { shownTextOf } from "../../model/messages/content/shownText.ts";
import { forwardedContent } from "./forwardedContent.ts";

const ts = Date.now();

beforeEach(() => {
  // The key ends in the user ID of the client below. Senders marked as an agent, or with an owner,
  // have their text read as Markdown in the table; the mark without either doesn't do that.
  deviceStorage.writeJSON("wyndlark.agentMarks.@me:x", {
    "@finch:x": { agent: true, owner: "@ann:x", ts },
    // Deleted.
    "@wren:x": { agent: false, owner: "@ann:x", ts },
    "@claude:x": { agent: false, ts },
  });
  setActiveClient(createClient({ baseUrl: "https://x", userId: "@me:x" }));
});
afterEach(() => setActiveClient(undefined));

const html = (formatted_body: string) => ({ format: "org.matrix.custom.html", formatted_body });
/**
 * The row sends a b element but expects strong, so the markup must come from the body and not from
 * the sender's own HTML.
 */
const KEPT = "<strong>Keep</strong> &lt;main&gt;";
/**
 * The body has 24,000 characters and would fit, but its markup would take 19 for each "a", 76,000
 * in all, above Matrix's limit of 65,536 bytes for an event.
 */
const TOO_LONG = "**a** ".repeat(4000);

test.each([
  ["@finch:x", { msgtype: "m.text", body: "**Done**" }, true, "<strong>Done</strong>"],
  ["@wren:x", { msgtype: "m.text", body: "**Done**" }, true, "<strong>Done</strong>"],
  ["@wren:x", { msgtype: "m.text", body: "Done" }, true, undefined],
  ["@wren:x", { msgtype: "m.text", body: TOO_LONG }, true, undefined],
  ["@wren:x", { msgtype: "m.file", body: "_a_.txt", file: { url: "mxc://x/a" } }, false, undefined],
  ["@finch:x", { msgtype: "m.text", body: "**Keep** <main>", ...html("<b>Keep</b> <main>") }, true, KEPT],
  ["@claude:x", { msgtype: "m.text", body: "**Done**" }, false, undefined],
])("a copy of what %s wrote, %o, brings its formatting along", (sender, content, isMarkdown, html) => {
  const row = { eventId: "$1", roomId: "!a", type: "m.room.message", sender, content, timestamp: ts };
  expect(shownTextOf(row).isMarkdown).toBe(isMarkdown);
  const copy = forwardedContent(row);
  expect(copy.body).toBe(content.body);
  expect(copy.formatted_body).toBe(html);
});
