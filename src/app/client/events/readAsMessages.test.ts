import { createClient, type IPushRules } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { asMessage, readAsMessages } from "./readAsMessages.ts";

const text = (words: string) => ({ "org.matrix.msc1767.text": words });
const stable = (words: string) => ({ "m.text": [{ mimetype: "text/html", body: `<b>${words}</b>` }, { body: words }] });
const POLL = {
  question: text("Where?"),
  answers: [
    { id: "a", ...text("Quay") },
    { id: "b", ...text("Pier") },
  ],
};
const LIST = "Where?\n1. Quay\n2. Pier";

test.each<[type: string, content: object, words: string | undefined]>([
  ["org.matrix.msc3381.poll.start", { ...text(LIST), "org.matrix.msc3381.poll.start": POLL }, LIST],
  ["org.matrix.msc3381.poll.start", { "org.matrix.msc3381.poll.start": POLL }, LIST],
  ["m.poll.start", { ...stable(LIST), "m.poll": { question: stable("Where?"), answers: [] } }, LIST],
  ["org.matrix.msc3381.poll.end", { ...text("Quay won"), "org.matrix.msc3381.poll.end": {} }, "Quay won"],
  ["m.sticker", { body: "A gull", url: "mxc://hs/gull" }, "A gull"],
  ["org.example.recipe", stable("Eggs"), "Eggs"],
  ["org.matrix.msc3381.poll.response", { ...text("Quay"), "org.matrix.msc3381.poll.response": {} }, undefined],
  ["m.reaction", { ...text("👍"), "m.relates_to": { rel_type: "m.annotation", event_id: "$1", key: "👍" } }, undefined],
  ["m.call.hangup", { ...text("Bye"), call_id: "c" }, undefined],
  ["com.wyndlark.agent_status", text("Working"), undefined],
  ["org.example.weather", { body: 7, "m.text": [null, { body: {} }] }, undefined],
])("%s %j reads %j, and notifies when it says something", (type, content, words) => {
  const client = createClient({ baseUrl: "https://hs", userId: "@me:hs" });
  const messages = { kind: "event_match", key: "type", pattern: "m.room.message" };
  const rule = {
    rule_id: ".m.rule.message",
    default: true,
    enabled: true,
    conditions: [messages],
    actions: ["notify"],
  };
  client.setPushRules({ global: { underride: [rule] } } as unknown as IPushRules);
  readAsMessages(client);
  const event = client.getEventMapper()({ type, content, event_id: "$2", room_id: "!a", sender: "@bo:hs" });
  expect(event.getType() === "m.room.message" ? event.getContent().body : undefined).toBe(words);
  expect(client.getPushActionsForEvent(event)?.notify === true).toBe(words !== undefined);
});

test("an edited poll reads by its edit, also by one that the server has put into it", () => {
  const client = createClient({ baseUrl: "https://hs", userId: "@me:hs" });
  readAsMessages(client);
  const poll = { type: "m.poll.start", room_id: "!a", sender: "@bo:hs" };
  const edit = { ...poll, event_id: "$3", content: { "m.new_content": stable("When?") } };
  const unsigned = { "m.relations": { "m.replace": edit } } as object;
  const event = client.getEventMapper()({ ...poll, event_id: "$2", content: stable("Where?"), unsigned });
  expect(event.getContent().body).toBe("When?");
});

test("what is set in a room is no message, whatever words it holds", () => {
  const topic = { type: "org.example.notice", state_key: "", content: text("Closed") };
  expect(asMessage(topic)).toBe(topic);
});
