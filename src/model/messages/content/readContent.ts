import { isRecord } from "../../../app/values/isRecord.ts";
import { shownFileName } from "../../files/shownFileName.ts";

export type Relation = {
  rel_type?: string;
  event_id?: string;
  key?: string;
  is_falling_back?: boolean;
  "m.in_reply_to"?: { event_id?: string };
};

type TextField = (typeof TEXT_FIELDS)[number];

export type MessageContent = { [Field in TextField]?: string } & {
  info?: Record<string, unknown>;
  file?: Record<string, unknown>;
  pinned?: string[];
  "m.relates_to"?: Relation;
  "m.new_content"?: MessageContent;
  "m.mentions"?: { user_ids?: string[]; room?: boolean };
  [other: string]: unknown;
};

/**
 * The content of an event as far as it can be trusted. The server checks next to nothing in it, and nothing at all in an
 * encrypted one: a known field of the wrong type counts as absent, unknown fields stay. A sound content comes back as the same object.
 */
export function readContent(value: unknown): MessageContent {
  return readMessage(value) ?? {};
}

/** Gives the value, what is sound of it, or nothing. */
type FieldReader = (value: unknown) => unknown;

const text: FieldReader = (value) => (typeof value === "string" ? value : undefined);
const name: FieldReader = (value) => (typeof value === "string" ? shownFileName(value) : undefined);
const flag: FieldReader = (value) => (typeof value === "boolean" ? value : undefined);

function texts(value: unknown): unknown {
  if (!Array.isArray(value)) return undefined;
  const sound = value.filter((entry) => typeof entry === "string");
  return sound.length === value.length ? value : sound;
}

function record(fields: Record<string, FieldReader>): (value: unknown) => Record<string, unknown> | undefined {
  const readers = Object.entries(fields);
  return (value) => {
    if (!isRecord(value)) return undefined;
    let sound = value;
    for (const [field, read] of readers) {
      const given = value[field];
      const taken = given === undefined ? given : read(given);
      if (taken === given) continue;
      if (sound === value) sound = { ...value };
      if (taken === undefined) delete sound[field];
      else sound[field] = taken;
    }
    return sound;
  };
}

const TEXT_FIELDS = [
  "msgtype",
  "body",
  "format",
  "formatted_body",
  "filename",
  "url",
  "membership",
  "displayname",
  "avatar_url",
  "name",
  "topic",
  "reason",
] as const;

const FIELDS: Record<string, FieldReader> = {
  ...Object.fromEntries(TEXT_FIELDS.map((field) => [field, text])),
  filename: name,
  info: record({}),
  file: record({ url: text }),
  pinned: texts,
  "m.mentions": record({ user_ids: texts, room: flag }),
  "m.relates_to": record({
    rel_type: text,
    event_id: text,
    key: text,
    is_falling_back: flag,
    "m.in_reply_to": record({ event_id: text }),
  }),
};

// An edit inside an edit means nothing, and could be nested without end.
const readMessage = record({ ...FIELDS, "m.new_content": record({ ...FIELDS, "m.new_content": () => undefined }) });
