import { type IEvent, type MatrixClient, type MatrixEvent, RelationType } from "matrix-js-sdk";
import { isRecord } from "../../values/isRecord.ts";

/** The message that an event edits; that is known before the event is decrypted. */
export function editedEventId(event: MatrixEvent): string | undefined {
  const relation: unknown = event.getWireContent()["m.relates_to"];
  if (!isRecord(relation) || relation.rel_type !== RelationType.Replace) return undefined;
  return typeof relation.event_id === "string" ? relation.event_id : undefined;
}

/**
 * Which event a deletion is about; newer room versions say it in the content. It is the server that checks the right to
 * delete, so an encrypted event that calls itself a deletion is none.
 */
export function redactionTargetId(event: MatrixEvent): string | undefined {
  if (!event.isRedaction() || event.isEncrypted()) return undefined;
  const target: unknown = event.event.redacts ?? event.getContent().redacts;
  return typeof target === "string" ? target : undefined;
}

/** An edit that came bundled with an event is its content, and stays empty until it is decrypted as well. */
export async function decryptWithEdit(client: MatrixClient, event: MatrixEvent): Promise<void> {
  await client.decryptEventIfNeeded(event);
  const edit = event.replacingEvent();
  if (edit) await client.decryptEventIfNeeded(edit);
}

/**
 * An event as the server sent it, made readable. The client tells its listeners of each that it decrypts, which takes as
 * long as the decrypting; `quiet` spares that where hundreds are read for one purpose.
 */
export async function toClearEvent(
  client: MatrixClient,
  roomId: string,
  raw: Partial<IEvent>,
  { quiet = false } = {},
): Promise<MatrixEvent> {
  const event = client.getEventMapper({ preventReEmit: quiet })({ ...withoutDeletedEdit(raw), room_id: roomId });
  await decryptWithEdit(client, event);
  return event;
}

/** For a moment after its deletion, the server still puts the edit into its message: an empty one. */
function withoutDeletedEdit(raw: Partial<IEvent>): Partial<IEvent> {
  const { [RelationType.Replace]: edit, ...relations } = raw.unsigned?.["m.relations"] ?? {};
  const isDeleted = isRecord(edit?.content) && Object.keys(edit.content).length === 0;
  return isDeleted ? { ...raw, unsigned: { ...raw.unsigned, "m.relations": relations } } : raw;
}
