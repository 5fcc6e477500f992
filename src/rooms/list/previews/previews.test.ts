/*
 * Runs made-up timelines through the picking and describing of previews, and through the reckoning
 * of a room's last activity. A case lists its events as short steps, which eventsOf turns into
 * real MatrixEvents whose IDs and times follow from their place. The expected values rest on that
 * numbering, so a step put in front of others shifts the times and changes what "$1" points to.
 */
import { MatrixEvent } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { lastActivityTs } from "../building/lastActivity.ts";
import { describePreviewEvent } from "./describePreviewEvent.ts";
import { pickPreviewEvent } from "./pickPreviewEvent.ts";

type Step = [content: object, type?: string, sender?: string];

/** The events get the IDs "$1", "$2", … and the times 1000, 2000, … */
const eventsOf = (steps: Step[]) =>
  steps.map(([content, type = "m.room.message", sender = "@bo:hs"], place) => {
    // A state key makes the membership a state event, and naming the sender makes it the sender's
    // own.
    const state_key = type === "m.room.member" ? sender : undefined;
    return new MatrixEvent({
      event_id: `$${place + 1}`,
      origin_server_ts: (place + 1) * 1000,
      type,
      sender,
      content,
      state_key,
    });
  });

/**
 * The body is unknown so that a case can pass a wrong type, such as an object that has a length as
 * a string does.
 */
const says = (body: unknown, more = {}): Step => [{ msgtype: "m.text", body, ...more }];
/**
 * The edit aims at the first step, whatever that is. Its outer body differs from the new content,
 * so reading the wrong one would show.
 */
const edit = (to: unknown) => ({
  body: "* new",
  "m.new_content": to,
  "m.relates_to": { rel_type: "m.replace", event_id: "$1" },
});
/**
 * It expires at 9000 and the preview cases read it at 5000, so it still waits unless the changes
 * say otherwise.
 */
const card = (changes = {}) => ({
  body: "A card",
  "com.wyndlark.request": {
    v: 1,
    kind: "approval",
    id: "abcde",
    title: "Deploy",
    asks: ["@me:hs"],
    expires_at: 9000,
    ...changes,
  },
});
/**
 * Steps share one call ID unless a case overrides it. With an invite at 1000, an answer at 2000
 * and a hangup at 3000, the call's length is 1000, counted from the answer.
 */
const call = (step: string, more = {}): Step => [{ call_id: "c", ...more }, `m.call.${step}`];

test.each<[string, Step[], object | undefined]>([
  [
    "a reply loses its quote",
    [says("> <@me:hs> Hi\n\nHello", { "m.relates_to": { "m.in_reply_to": { event_id: "$0" } } })],
    { text: "Hello" },
  ],
  ["an answer to a card is skipped", [says("One"), says("yes", { "com.wyndlark.response": {} })], { text: "One" }],
  ["a goal's change is skipped", [says("One"), says("Done", { "com.wyndlark.goal.status": {} })], { text: "One" }],
  ["a topic's change is skipped", [says("One"), says("Done", { "com.wyndlark.topic_update": {} })], { text: "One" }],
  ["an edit of an earlier message is skipped", [says("One"), says("Two"), [edit({ body: "New" })]], { text: "Two" }],
  ["an edit stands in for a message that is missing", [[{}, "m.room.topic"], [edit({ body: "New" })]], { text: "New" }],
  [
    "but not for one that was deleted",
    [[{}, "m.room.topic"], [edit({ body: "New" })], [{ redacts: "$1" }, "m.room.redaction"]],
    undefined,
  ],
  ["a waiting card", [[card()]], { text: "Wants to: Deploy", staleAt: 9000 }],
  ["a card that its agent closed", [[card()], [edit(card({ state: "answered" }))]], { text: "Wanted to: Deploy" }],
  [
    "a card that a stranger edited",
    [[card()], [edit(card({ title: "Else" })), "m.room.message", "@m:hs"]],
    { text: "Wants to: Deploy" },
  ],
  ["a card with a wrong field is a text", [[card({ title: {} })]], { text: "A card" }],
  [
    "a drawing is a file",
    [[{ msgtype: "m.image", body: "plan.svg", info: { mimetype: "image/svg+xml" } }]],
    { text: "plan.svg", msgtype: "m.file" },
  ],
  [
    "words that an edit adds to a photo",
    [[{}, "m.room.topic"], [edit({ msgtype: "m.image", body: "Our harbour", filename: "sea.jpg" })]],
    { text: "Our harbour", msgtype: "m.image", fileName: "sea.jpg" },
  ],
  ["a body of the wrong type", [says({ length: 1 })], { text: "", msgtype: "m.text" }],
  [
    "a length beside a wrong one",
    [[{ msgtype: "m.audio", info: { duration: "1" }, "org.matrix.msc1767.audio": { duration: 7 } }]],
    { durationMs: 7 },
  ],
  [
    "a call's length",
    [call("invite"), call("answer"), call("hangup")],
    { call: { type: "m.call.hangup", content: { _answered: true, duration: 1000 } } },
  ],
  ["another call's end", [call("invite"), call("reject", { call_id: "d" })], { call: { type: "m.call.invite" } }],
])("preview: %s", (_name, steps, expected) => {
  const events = eventsOf(steps);
  const event = pickPreviewEvent(events);
  const words = event && describePreviewEvent(event, events, 5000);
  // The wrapping object lets undefined be compared too, for cases where no event may be picked.
  // Fields that a case doesn't name are not checked.
  expect({ words }).toMatchObject({ words: expected });
});

/**
 * Far longer than the 500 characters allowed below, so a single field kept whole fails the test.
 */
const BALLAST = "x".repeat(30_000);

test.each<[string, Step[], string]>([
  ["a call", [call("invite", { offer: { sdp: `m=video ${BALLAST}` } }), call("hangup", { reason: BALLAST })], "video"],
  ["a message", [says("Hello", { msgtype: BALLAST })], "Hello"],
])("no sender fills the device's store with %s", (_name, steps, shown) => {
  const events = eventsOf(steps);
  // The first event is described directly, without picking, while the others still serve as its
  // surroundings.
  const kept = JSON.stringify(events[0] && describePreviewEvent(events[0], events, 5000));
  expect(kept).toContain(shown);
  expect(kept.length).toBeLessThan(500);
});

/**
 * Only the body "Quiet" is silent. A join, an own edit and an undecrypted event thus count as
 * notifying here, and the cases show that they still don't move the activity.
 */
const notifies = (event: MatrixEvent) => event.getContent().body !== "Quiet";

test.each<[string, Step, boolean]>([
  ["a message that notifies", says("Loud"), true],
  ["a message that doesn't", says("Quiet"), false],
  ["an own message", [{ body: "Quiet" }, "m.room.message", "@me:hs"], true],
  ["an own edit", [edit({ body: "Loud" }), "m.room.message", "@me:hs"], false],
  ["the own join", [{ membership: "join" }, "m.room.member", "@me:hs"], true],
  ["somebody's join", [{ membership: "join" }, "m.room.member"], false],
  ["what isn't decrypted yet", [{}, "m.room.encrypted"], false],
])("activity: %s", (_name, step, moves) => {
  const events = eventsOf([[{}, "m.room.topic"], step]);
  // The step happens at 2000 and the topic before it at 1000, so 1000 means that the step was
  // passed over.
  expect(lastActivityTs(events, "@me:hs", notifies)).toBe(moves ? 2000 : 1000);
  // A fourth argument later than both events wins, whether or not the step counts.
  expect(lastActivityTs(events, "@me:hs", notifies, 3000)).toBe(3000);
});
