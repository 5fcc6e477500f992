import { EventType, type Room } from "matrix-js-sdk";
import { useState } from "react";
import { withRateLimitRetry } from "../../app/client/rateLimit.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";
import { withoutKey } from "../../app/values/withoutKey.ts";
import { useAttempt } from "../../app/waiting/useAttempt.ts";
import { SavedMeanwhile } from "../../model/unsent/SavedMeanwhile.tsx";
import { useUnsavedText } from "../../model/unsent/useUnsavedText.ts";
import { translate } from "../../text/translate.ts";
import { PhotoButton } from "../PhotoButton.tsx";
import type { RoomDetails } from "./roomState.ts";
import { useEscapeGoesBack } from "./useEscapeGoesBack.ts";

interface EditRoomPageProps {
  room: Room;
  details: RoomDetails;
  focus: "name" | "topic";
  onBack(): void;
}

export function EditRoomPage({ room, details, focus, onBack }: EditRoomPageProps) {
  const { client, roomId } = room;
  /** What isn't saved yet. A field that the user leaves alone follows the room, and never undoes what others do meanwhile. */
  const [edits, setEdits] = useState<Readonly<Record<string, string>>>({});
  const topic = useUnsavedText(details.topic.text);
  const draft = {
    name: edits.name ?? details.name.text,
    topic: topic.writing?.text ?? details.topic.text,
    photo: edits.photo ?? details.photo.text,
  };
  const saving = useAttempt("[RoomSettings] Failed to save edit:");
  const uploading = useAttempt("[RoomSettings] Failed to upload avatar:");
  const busy = saving.busy || uploading.busy;
  const error = saving.error || uploading.error;
  useEscapeGoesBack(() => busy || onBack());

  async function upload(file: File): Promise<void> {
    saving.clearError();
    const { content_uri: photo } = await client.uploadContent(file, { name: file.name, type: file.type });
    setEdits((edits) => ({ ...edits, photo }));
  }

  async function saveField(field: keyof RoomDetails, send: (text: string) => Promise<unknown>): Promise<void> {
    const text = draft[field].trim();
    if (!details[field].mayChange || text === details[field].text.trim()) return;
    await withRateLimitRetry(() => send(text));
    details[field].showSaved(text);
    setEdits((edits) => withoutKey(edits, field));
  }

  async function save(): Promise<void> {
    uploading.clearError();
    if (draft.name.trim()) await saveField("name", (name) => client.setRoomName(roomId, name));
    const endTopic = topic.beginSave(draft.topic);
    await saveField("topic", (topic) => client.sendStateEvent(roomId, EventType.RoomTopic, { topic }));
    endTopic();
    await saveField("photo", (url) => client.sendStateEvent(roomId, EventType.RoomAvatar, { url }));
    onBack();
  }

  const photo = <Avatar src={draft.photo} alt="" size={72} fallbackText={draft.name || room.name} colorSeed={roomId} />;
  return (
    <>
      <header className="step-head">
        <ActionButton disabled={busy} onClick={onBack}>
          {translate("chats.cancel")}
        </ActionButton>
        <h2>{translate("chats.roomSettings.editRoom")}</h2>
        <ActionButton
          tone="primary"
          busy={saving.busy}
          disabled={busy || topic.other !== undefined}
          onClick={() => void saving.attempt(save, translate("chats.roomSettings.saveFailed"))}
        >
          {translate("chats.save")}
        </ActionButton>
      </header>
      <div className="page stacked">
        {error && <AlertText>{error}</AlertText>}
        {details.photo.mayChange ? (
          <PhotoButton
            label={translate("chats.roomSettings.changePhoto")}
            busy={uploading.busy}
            disabled={busy}
            onPick={(file) => void uploading.attempt(() => upload(file), translate("chats.roomSettings.photoFailed"))}
          >
            {photo}
          </PhotoButton>
        ) : (
          <div className="justify-self-center">{photo}</div>
        )}
        {details.name.mayChange && (
          <label className="labelled">
            {translate("chats.roomSettings.roomName")}
            <input
              className="text-box"
              autoFocus={focus === "name"}
              readOnly={saving.busy}
              value={draft.name}
              onChange={(event) => setEdits({ ...edits, name: event.target.value })}
            />
          </label>
        )}
        {details.topic.mayChange && (
          <label className="labelled">
            {translate("chats.roomSettings.topic")}
            <textarea
              className="text-box"
              rows={3}
              autoFocus={focus === "topic"}
              readOnly={saving.busy}
              placeholder={translate("chats.roomSettings.topicPlaceholder")}
              value={draft.topic}
              onChange={(event) => topic.write(event.target.value)}
            />
          </label>
        )}
        <SavedMeanwhile draft={topic} />
      </div>
    </>
  );
}
