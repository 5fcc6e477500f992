/*
 * Checks by tables which actions a message offers, and where the reaction picker and a lifted
 * message are placed.
 */
import { expect, it } from "vitest";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { furtherEntries, replyEntries } from "./menuEntries.ts";
import { offeredHandlers } from "./offeredActions.ts";
import { placeLiftedMessage, placeReactionPicker } from "./placement.ts";

const run = () => {};
/**
 * Without `onPin` no pin entry is expected, and the check of the room's permissions is never
 * reached.
 */
const HANDLERS = { onReact: run, onReply: run, onThread: run, onDelete: run, onEdit: run };

// The names stand in the order in which they are offered. A row with the ID "m1" keeps only the
// reply and delete handlers, so reacting, threads and editing drop out; a file still going up
// can't be forwarded either. A goal has the type of a text but loses "edit", as its card isn't
// changed by editing words.
it.each<[string, Partial<TimelineEvent>, string]>([
  ["a sent text", {}, "react reply replyInThread copy forward edit deleteForEveryone"],
  ["a text on its way", { eventId: "m1", sendStatus: "sending" }, "reply copy forward delete"],
  [
    "a file going up",
    { eventId: "m1", sendStatus: "queued", content: { msgtype: "m.file", url: "pending:m1" } },
    "reply copy delete",
  ],
  [
    "a sent file",
    { content: { msgtype: "m.file", url: "mxc://a.test/b" } },
    "react reply replyInThread copy forward deleteForEveryone",
  ],
  [
    "a goal",
    { content: { msgtype: "m.text", "com.wyndlark.goal": { title: "Sail" } } },
    "react reply replyInThread copy forward deleteForEveryone",
  ],
])("offers for %s", (_, fields, offered) => {
  const row = {
    eventId: "$a",
    roomId: "!r",
    sender: "@a",
    type: "m.room.message",
    timestamp: 1,
    content: {},
    ...fields,
  };
  const facts = { row, own: true, isPinned: false, handlers: offeredHandlers(row, HANDLERS, false) };
  const actions = { copy: run, forward: run, saveToGoal: run, askToDelete: run };
  const entries = [...replyEntries(facts), ...furtherEntries(facts, actions)];
  // "widgets.message.reply" becomes "reply". Reacting is no menu entry, so its name is put in
  // front when the handler is there.
  const names = entries.map(({ label }) => label.split(".").at(-1));
  expect([...(facts.handlers.onReact ? ["react"] : []), ...names].join(" ")).toBe(offered);
});

const box = (top: number, height: number, left = 44) => ({ top, bottom: top + height, left, right: left + 120 });

// The picker is 340 px in size, with a gap of 4 and a margin of 8. In a window 800 high its top
// may be at most 452: 132 + 4 = 136 fits below, while 736 doesn't and gives 700 - 4 - 340 = 356
// above. At a height of 400 neither side fits, so it goes to 400 - 8 - 340 = 52.
it.each([
  [box(100, 32), 800, { top: 136, left: 44 }],
  [box(700, 32, 1200), 800, { top: 356, left: 932 }],
  [box(200, 32), 400, { top: 52, left: 44 }],
])("keeps the picker for the toolbar at %j in a window %i high", (toolbar, height, place) => {
  expect(placeReactionPicker(toolbar, false, { width: 1280, height })).toEqual(place);
});

// The paddings leave 776 of 800 px, and a preview may take 34 %, which is 272. For the bubble at
// 760, preview, gap and actions need 40 + 8 + 300 = 348, so the top moves to 12 + 776 - 348 = 440.
// Actions of 900 px push the preview to its minimum of 72 and keep 776 - 72 - 8 = 696 for
// themselves.
it.each([
  ["stays where it stood", box(200, 40), {}, { top: 200, inset: 44, previewHeight: 40, fades: false }],
  ["moves up from the foot", box(760, 40), {}, { top: 440 }],
  ["fades when it is a long text", box(-100, 600), {}, { top: 12, previewHeight: 272, scale: 1, fades: true }],
  ["shrinks when it is a picture", box(0, 544), { shrink: true }, { scale: 0.5, fades: false }],
  ["lets tall actions scroll", box(0, 600), { actionsHeight: 900 }, { previewHeight: 72, controlsHeight: 696 }],
])("a lifted message %s", (_, source, more, layout) => {
  const screen = { top: 0, width: 390, height: 800, paddingTop: 12, paddingBottom: 12 };
  const lift = { source, screen, actionsHeight: 300, own: false, shrink: false, wide: false, ...more };
  // Only the fields named in a row are compared, so each case states just what it is about.
  expect(placeLiftedMessage(lift)).toMatchObject(layout);
});
