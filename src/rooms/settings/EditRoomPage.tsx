import { EventType, type Room } from "matrix-js-sdk";
import { useRef, useState } from "react";
import { withRateLimitRetry } from "../../app/client/rateLimit.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";
import { useAttempt } from "../../app/waiting/useAttempt.ts";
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
  const [draft, setDraft] = useState({ name: details.name.text, topic: details.topic.text, photo: details.photo.text });
  /** As the page opened, or as it saved since: a field that the user left alone never undoes what others did meanwhile. */
  const known = useRef(draft);
  const saving = useAttempt("[RoomSettings] Failed to save edit:");
  const uploading = useAttempt("[RoomSettings] Failed to upload avatar:");
  const busy = saving.busy || uploading.busy;
  const error = saving.error || uploading.error;
  useEscapeGoesBack(() => busy || onBack());

  async function upload(file: File): Promise<void> {
    saving.clearError();
    const { content_uri: photo } = await client.uploadContent(file, { name: file.name, type: file.type });
    setDraft((draft) => ({ ...draft, photo }));
  }

  async function saveField(field: keyof RoomDetails, send: (text: string) => Promise<unknown>): Promise<void> {
    const text = draft[field].trim();
    if (!details[field].mayChange || text === known.current[field].trim()) return;
    await withRateLimitRetry(() => send(text));
    known.current = { ...known.current, [field]: text };
    details[field].showSaved(text);
  }

  async function save(): Promise<void> {
    uploading.clearError();
    if (draft.name.trim()) await saveField("name", (name) => client.setRoomName(roomId, name));
    await saveField("topic", (topic) => client.sendStateEvent(roomId, EventType.RoomTopic, { topic }));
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
          disabled={busy}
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
              onChange={(event) => setDraft({ ...draft, name: event.target.value })}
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
              onChange={(event) => setDraft({ ...draft, topic: event.target.value })}
            />
          </label>
        )}
      </div>
    </>
  );
}
