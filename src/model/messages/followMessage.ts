import { hashKey, type Query, QueryObserver, type QueryObserverOptions } from "@tanstack/react-query";
import { type IEvent, type MatrixClient, type MatrixEvent, MatrixEventEvent, RoomEvent } from "matrix-js-sdk";
import { answers, useAnswer } from "../../app/client/answers.ts";
import { getClient } from "../../app/client/clientState.ts";
import { requireClient } from "../../app/client/requireClient.ts";
import { editedEventId, redactionTargetId, toClearEvent } from "../../app/client/events/fetchedEvents.ts";
import { getDecryptionState } from "./content/decryptionState.ts";
import { isServerEventId } from "./content/isServerEventId.ts";

/** A message as it is now, wherever it is shown. */
export type MessageNow =
  /** With its newest edit. An unreadable one may still get its key. */
  | { state: "readable" | "unreadable" | "deleted"; event: MatrixEvent }
  /** The server doesn't give it, or doesn't answer now. */
  | { state: "missing"; event?: undefined };

type KnownMessage = MessageNow & { event: MatrixEvent };

const MISSING: MessageNow = { state: "missing" };

/**
 * A message from the room, or else from the server. It follows its key's arrival, its edits, its deletion and that of an
 * edit. Nothing while it is being fetched.
 */
export function useMessage(roomId: string, eventId: string): MessageNow | undefined {
  const { data, failureReason } = useAnswer(questionOf(roomId, eventId));
  return data ?? (failureReason ? MISSING : undefined);
}

/** The same without a view: shows the message at once when it is known, and after each change. The answer ends that. */
export function followMessage(roomId: string, eventId: string, show: (message: MessageNow) => void): () => void {
  const observer = new QueryObserver(answers, questionOf(roomId, eventId));
  const tell = ({ data, failureReason } = observer.getCurrentResult()) => {
    if (data ?? failureReason) show(data ?? MISSING);
  };
  tell();
  return observer.subscribe(tell);
}

/** For a single look. Where views wait for the line to come back with the message, this fails at once. */
export async function fetchMessage(roomId: string, eventId: string): Promise<MatrixEvent> {
  const { data, fetchFailureReason } = copyOf(roomId, eventId)?.state ?? {};
  if (!data && fetchFailureReason) throw fetchFailureReason;
  return (await answers.query({ ...questionOf(roomId, eventId), retry: false })).event;
}

const keyOf = (roomId: string, eventId: string) => ["message", roomId, eventId];

const copyOf = (roomId = "", eventId = ""): Query<KnownMessage> | undefined =>
  answers.getQueryCache().get(hashKey(keyOf(roomId, eventId)));

function questionOf(roomId: string, eventId: string) {
  const queryKey = keyOf(roomId, eventId);
  const held = copyOf(roomId, eventId)?.state.data ? undefined : getClient()?.getRoom(roomId)?.findEventById(eventId);
  // As its initial data it would stay for good, and keep its room and the client in memory.
  if (held) answers.setQueryData(queryKey, asItIs(held));
  return {
    queryKey,
    async queryFn(): Promise<KnownMessage> {
      const client = requireClient();
      return asItIs(await toClearEvent(client, roomId, await client.fetchRoomEvent(roomId, eventId)));
    },
    enabled: isServerEventId(eventId),
    // Each change makes a new answer of the same event.
    structuralSharing: false,
  } satisfies QueryObserverOptions<KnownMessage>;
}

function asItIs(event: MatrixEvent): KnownMessage {
  if (event.isRedacted()) return { state: "deleted", event };
  return { state: getDecryptionState(event).decryptionError ? "unreadable" : "readable", event };
}

/** One set of listeners for all messages. The client itself edits and deletes only those that a room holds. */
export function keepMessagesCurrent(client: MatrixClient): void {
  // Those of the client before it were current as long as that one ran, and keep it in memory.
  answers.removeQueries({ queryKey: ["message"], type: "inactive" });
  void answers.invalidateQueries({ queryKey: ["message"] });
  client.on(RoomEvent.Timeline, (event) => {
    const deletedId = redactionTargetId(event);
    // After the room has applied it to its own copy.
    if (deletedId) queueMicrotask(() => applyDeletion(event, deletedId));
    else if (editedEventId(event)) void applyEdit(client, event);
    // It may come after its answer. Of an encrypted one its decryption tells.
    else if (!event.isEncrypted()) tellOf(event);
  });
  client.on(MatrixEventEvent.Replaced, tellOf);
  client.on(MatrixEventEvent.Decrypted, tellOf);
  // After a long absence, a sync leaves out most of what has happened.
  client.on(RoomEvent.TimelineReset, (room) => void answers.invalidateQueries({ queryKey: ["message", room?.roomId] }));
}

function tellOf(event: MatrixEvent): void {
  const roomId = event.getRoomId();
  const copy = copyOf(roomId, event.getId());
  if (copy) copy.setState({ data: asItIs(copy.state.data?.event ?? event), status: "success", error: null });
  const edited = copyOf(roomId, editedEventId(event));
  if (edited?.state.data) edited.setState({ data: asItIs(edited.state.data.event) });
}

function applyDeletion(deletion: MatrixEvent, deletedId: string): void {
  const roomId = deletion.getRoomId();
  const message = copyOf(roomId, deletedId)?.state.data?.event;
  if (message) {
    if (!message.isRedacted())
      message.setUnsigned({ ...message.getUnsigned(), redacted_because: deletion.event as IEvent });
    tellOf(message);
  }
  // What a message said before its newest edit, only the server knows.
  void answers.invalidateQueries({
    queryKey: ["message", roomId],
    predicate: ({ state }) => (state.data as KnownMessage | undefined)?.event.replacingEvent()?.getId() === deletedId,
  });
}

async function applyEdit(client: MatrixClient, edit: MatrixEvent): Promise<void> {
  const roomId = edit.getRoomId();
  const copy = copyOf(roomId, editedEventId(edit));
  if (!copy) return;
  // One that is on its way may have left before the edit.
  await Promise.all([client.decryptEventIfNeeded(edit), copy.promise?.catch(() => undefined)]);
  const message = copy.state.data?.event;
  if (!message || message === client.getRoom(roomId)?.findEventById(message.getId() ?? "")) return;
  const isNewer = edit.getTs() >= (message.replacingEvent()?.getTs() ?? 0);
  if (isNewer && edit.getSender() === message.getSender() && !edit.isRedacted()) message.makeReplaced(edit);
}
