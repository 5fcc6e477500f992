/*
 * Edits a room's photo, name and topic as drafts, and sends them when the user saves. Each field
 * has its own draft, stored text and right to change it, so a field the user may not change is
 * shown without a control or left out. Picking a photo uploads the file at once, but the room gets
 * it only with the save. Saving sends the changed fields one after another and then goes back;
 * uploading and saving block each other and share one error line.
 */
import { EventType, type Room } from "matrix-js-sdk";
import { withRateLimitRetry } from "../../app/client/rateLimit.ts";
import { clientFor } from "../../app/client/sending/clientFor.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";
import { LabeledTextArea } from "../../app/ui/settings/LabeledTextArea.tsx";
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
  const { roomId } = room;
  // A field that the user leaves alone follows the room, and never undoes what others do meanwhile.
  const name = useUnsavedText(details.name.text, `${roomId} name`);
  // The key holds the room and the field, which keeps the drafts of different rooms and fields
  // apart.
  const topic = useUnsavedText(details.topic.text, `${roomId} topic`);
  const photo = useUnsavedText(details.photo.text, `${roomId} photo`);
  const drafts = [name, topic, photo];
  const saving = useAttempt("[RoomSettings] Failed to save edit:");
  const uploading = useAttempt("[RoomSettings] Failed to upload avatar:");
  const busy = saving.busy || uploading.busy;
  // One line serves both, so each action clears the other's error first: an old save error would
  // otherwise hide a newer upload error.
  const error = saving.error || uploading.error;
  // Escape does not touch the drafts, unlike Cancel, which drops them.
  useEscapeGoesBack(() => busy || onBack());

  // Puts the uploaded file's address into the photo draft. No state event is sent here, so
  // cancelling afterwards leaves the room's photo as it was.
  async function upload(file: File): Promise<void> {
    saving.clearError();
    const client = await clientFor(roomId);
    const uploaded = await client.uploadContent(file, { name: file.name, type: file.type });
    photo.write(uploaded.content_uri);
  }

  // Sends nothing when the user lacks the right or the trimmed text equals the stored one: "Team "
  // over "Team" makes no request. The saved text is shown only after the send has succeeded, as a
  // rejection leaves this function before that line.
  async function saveField(
    field: keyof RoomDetails,
    typed: string,
    send: (text: string) => Promise<unknown>,
  ): Promise<void> {
    const text = typed.trim();
    if (!details[field].mayChange || text === details[field].text.trim()) return;
    await withRateLimitRetry(() => send(text));
    details[field].showSaved(text);
  }

  // The fields go in turn, and the first failure ends the run. If the topic fails, the name is
  // already changed, the photo is not sent and the page stays open with the error.
  async function save(): Promise<void> {
    uploading.clearError();
    const client = await clientFor(roomId);
    const endName = name.beginSave(name.text);
    // A blank name is skipped, so clearing the field leaves the room's name alone. Topic and photo
    // have no such check: an empty text is sent and clears them.
    if (name.text.trim()) await saveField("name", name.text, (name) => client.setRoomName(roomId, name));
    endName();
    const endTopic = topic.beginSave(topic.text);
    await saveField("topic", topic.text, (topic) => client.sendStateEvent(roomId, EventType.RoomTopic, { topic }));
    endTopic();
    const endPhoto = photo.beginSave(photo.text);
    await saveField("photo", photo.text, (url) => client.sendStateEvent(roomId, EventType.RoomAvatar, { url }));
    endPhoto();
    onBack();
  }

  // Writing undefined drops what was typed, so that the fields follow the room again when the page
  // is next opened.
  function cancel(): void {
    for (const draft of drafts) draft.write(undefined);
    onBack();
  }

  // Takes the address as a parameter because the page shows two photos: the draft's, and the
  // stored one where somebody else has saved meanwhile. The fallback text follows the name being
  // typed.
  const showPhoto = (url: string) => (
    <Avatar src={url} alt="" size={72} fallbackText={name.text || room.name} colorSeed={roomId} />
  );
  return (
    <>
      <header className="step-head">
        <ActionButton disabled={busy} onClick={cancel}>
          {translate("chats.cancel")}
        </ActionButton>
        <h2>{translate("chats.roomSettings.editRoom")}</h2>
        <ActionButton
          tone="primary"
          busy={saving.busy}
          disabled={busy || drafts.some(({ other }) => other !== undefined)}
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
            {showPhoto(photo.text)}
          </PhotoButton>
        ) : (
          <div className="justify-self-center">{showPhoto(photo.text)}</div>
        )}
        <SavedMeanwhile draft={photo} isPhoto>
          {showPhoto(details.photo.text)}
        </SavedMeanwhile>
        {details.name.mayChange && (
          <label className="labelled">
            {translate("chats.roomSettings.roomName")}
            <input
              className="text-box"
              autoFocus={focus === "name"}
              readOnly={saving.busy}
              value={name.text}
              onChange={(event) => name.write(event.target.value)}
            />
          </label>
        )}
        <SavedMeanwhile draft={name} />
        {details.topic.mayChange && (
          <LabeledTextArea
            label={translate("chats.roomSettings.topic")}
            autoFocus={focus === "topic"}
            readOnly={saving.busy}
            placeholder={translate("chats.roomSettings.topicPlaceholder")}
            value={topic.text}
            onChange={topic.write}
          />
        )}
        <SavedMeanwhile draft={topic} />
      </div>
    </>
  );
}
