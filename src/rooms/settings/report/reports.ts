import { EventType, type MatrixClient, type MatrixEvent, Method, MsgType } from "matrix-js-sdk";

/** By the code of their text on screen. Whoever reads reports gets these words, in whatever language the app is. */
export const REPORT_REASONS = [
  { code: "spam", reason: "Spam or scam" },
  { code: "harassment", reason: "Harassment or hate" },
  { code: "sexual", reason: "Sexual content" },
  { code: "violence", reason: "Violence or self-harm" },
  { code: "other", reason: "Something else" },
] as const;

const REPORTED_MESSAGES = 10;

export async function reportRoom(client: MatrixClient, roomId: string, reason: string): Promise<void> {
  await client.reportRoom(roomId, composeReportReason(reason, eventsOf(client, roomId)));
}

/** With the user's last messages in a room, when one is named. */
export async function reportUser(client: MatrixClient, userId: string, reason: string, roomId?: string): Promise<void> {
  const theirs = eventsOf(client, roomId).filter((event) => event.getSender() === userId);
  const body = { reason: composeReportReason(reason, theirs) };
  await client.http.authedRequest(Method.Post, `/users/${encodeURIComponent(userId)}/report`, undefined, body);
}

/** The server can't read an encrypted chat, so the report brings the last messages along. */
export function composeReportReason(reason: string, events: readonly MatrixEvent[]): string {
  const lines = events
    .filter((event) => !event.isDecryptionFailure() && event.getType() === EventType.RoomMessage && !event.isRedacted())
    .slice(-REPORTED_MESSAGES)
    .map((event) => `${new Date(event.getTs()).toJSON()} ${event.getSender()}: ${textOf(event.getContent())}`);
  return lines.length > 0 ? [reason, "", "Recent messages:", ...lines].join("\n") : reason;
}

function eventsOf(client: MatrixClient, roomId: string | undefined): MatrixEvent[] {
  return client.getRoom(roomId)?.getLiveTimeline().getEvents() ?? [];
}

/** Further lines of a text are indented, so that none can pass as somebody else's message. */
function textOf({ msgtype, body }: Record<string, unknown>): string {
  const isText = (msgtype === MsgType.Text || msgtype === MsgType.Notice) && typeof body === "string";
  const text = isText ? body : `[${typeof msgtype === "string" ? msgtype.replace(/^m\./, "") : "message"}]`;
  return text.replace(/\r\n?|\n/g, "\n  ");
}
