/*
 * Checks how toThreadEvent turns an SDK event into a plain record, once for an edited goal and
 * once for content that is a bare string.
 */
import { MatrixEvent } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { buildGoalRootContent } from "../../model/goals/buildGoalContent.ts";
import { GOAL_CONTENT_KEY } from "../../model/goals/goalContent.ts";
import { toThreadEvent } from "./threadEvent.ts";

const root = { content: buildGoalRootContent("T"), sender: "@a:s", event_id: "$r", type: "m.room.message" };

test("an edit without the marks of a goal leaves it one, and a time beyond all dates counts as none", () => {
  // A Date ends at 8.64e15 milliseconds, so 1e300 is a number but no time.
  const event = new MatrixEvent({ ...root, origin_server_ts: 1e300 });
  // The new content has a body only: the goal key in the result has to come from the first
  // content.
  const edit = { "m.new_content": { body: "new" }, "m.relates_to": { rel_type: "m.replace", event_id: "$r" } };
  event.makeReplaced(new MatrixEvent({ content: edit, sender: "@a:s", event_id: "$e", type: "m.room.message" }));
  const { content, ts } = toThreadEvent(event);
  expect(content).toMatchObject({ body: "new", [GOAL_CONTENT_KEY]: { title: "T" } });
  expect(ts).toBe(0);
});

test("what was encrypted can be anything, and then says nothing", () => {
  const event = new MatrixEvent({ ...root, content: JSON.parse('"text"'), origin_server_ts: 5 });
  // toEqual passes over the edit key, which is there but undefined.
  expect(toThreadEvent(event)).toEqual({ content: {}, sender: "@a:s", ts: 5, id: "$r" });
});
