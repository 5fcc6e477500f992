import type { IEvent, MatrixClient } from "matrix-js-sdk";
import type { CryptoBackend } from "matrix-js-sdk/lib/common-crypto/CryptoBackend.js";
import { isRecord } from "../../values/isRecord.ts";

type RawEvent = Pick<Partial<IEvent>, "type" | "content" | "state_key" | "unsigned">;

/** What people read in other apps beside messages. For questions to the server, which go by type. */
export const READ_AS_MESSAGES: readonly string[] = [
  "m.sticker",
  ...["start", "end"].flatMap((step) => [`m.poll.${step}`, `org.matrix.msc3381.poll.${step}`]),
];

/** These say something to the app itself, whatever words they carry. */
const SIGNALS = /^(?:m\.(?:room|call|rtc|key)\.|m\.reaction$|(?:com|im)\.wyndlark\.)|\.poll\.response$/;

/**
 * Turns whatever another app sends for people to read into a message, before anything here asks for its type: it gets its
 * row, its number and its alert like all that is said.
 */
export function readAsMessages(client: MatrixClient): void {
  const getEventMapper = client.getEventMapper.bind(client);
  client.getEventMapper = (options) => {
    const toEvent = getEventMapper(options);
    return (raw) => toEvent(asMessage(raw));
  };
}

/** The same for what comes encrypted. */
export function readDecryptedAsMessages(client: MatrixClient): void {
  const crypto = client.getCrypto() as CryptoBackend;
  const decrypt = crypto.decryptEvent.bind(crypto);
  crypto.decryptEvent = async (event) => {
    const result = await decrypt(event);
    return { ...result, clearEvent: asMessage(result.clearEvent) };
  };
}

export function asMessage<Raw extends RawEvent>(raw: Raw): Raw {
  const { type = "", content, state_key: stateKey, unsigned } = raw;
  if (stateKey !== undefined || !isRecord(content) || SIGNALS.test(type)) return raw;
  const message = type === "m.sticker" ? { ...content, msgtype: "m.image" } : withBody(content, type);
  const edited = isRecord(content["m.new_content"]) && withBody(content["m.new_content"], type);
  if (edited) Object.assign(message, { body: message.body ?? edited.body, "m.new_content": edited });
  if (typeof message.body !== "string") return raw;

  // The server puts the newest edit into its message.
  const { "m.replace": edit, ...relations } = unsigned?.["m.relations"] ?? {};
  const known = edit && { ...unsigned, "m.relations": { ...relations, "m.replace": asMessage(edit) } };
  return { ...raw, type: "m.room.message", content: message, ...(known && { unsigned: known }) };
}

/** As a message of an unknown kind: it shows as its text, and nobody can edit it into another one. */
function withBody(content: Record<string, unknown>, type: string): Record<string, unknown> {
  return { ...content, msgtype: type, body: textOf(content) ?? pollText(content) };
}

function textOf(content: unknown): string | undefined {
  if (!isRecord(content)) return undefined;
  const text = content["m.text"] ?? content["org.matrix.msc1767.text"] ?? content["org.matrix.msc1767.message"];
  if (!Array.isArray(text)) return typeof text === "string" ? text : undefined;
  // The same words in several forms; those without a type are plain.
  const plain = text.find((form) => isRecord(form) && (form.mimetype ?? "text/plain") === "text/plain");
  return typeof plain?.body === "string" ? plain.body : undefined;
}

/** Its question and the answers to choose from. */
function pollText(content: Record<string, unknown>): string | undefined {
  const poll = content["m.poll"] ?? content["m.poll.start"] ?? content["org.matrix.msc3381.poll.start"];
  if (!isRecord(poll)) return undefined;
  const answers = Array.isArray(poll.answers) ? poll.answers : [];
  return [textOf(poll.question), ...answers.map((answer, index) => `${index + 1}. ${textOf(answer) ?? ""}`)].join("\n");
}
