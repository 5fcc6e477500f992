/*
 * Asks for a last confirmation before a share goes to the chosen chat, with room for a note. The
 * note belongs to the parent and comes back through onNote with each change. Submitting the form
 * reports the share as sent, starts the sending, and reports again if that fails.
 */
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { Overlay } from "../../app/ui/Overlay.tsx";
import { type ChatListRoom, colorSeedOf } from "../../model/rooms/chatListRoom.ts";
import { translate } from "../../text/translate.ts";
import { sendSharedContent } from "./sendSharedContent.ts";
import { type SharedContent, useShareStore } from "./shareStore.ts";
import { ShareSummary } from "./ShareSummary.tsx";

interface ShareConfirmationProps {
  shared: SharedContent;
  target: ChatListRoom;
  note: string;
  /**
   * The parent keeps the note, so it survives a cancel and the choice of another chat.
   */
  onNote(note: string): void;
  onCancel(): void;
}

export function ShareConfirmation({ shared, target, note, onNote, onCancel }: ShareConfirmationProps) {
  const { roomId, name, avatarUrl } = target;

  async function send(): Promise<void> {
    // Read straight from the store, without a subscription: both actions are needed just once per
    // send, and tell after a wait that this dialog may not outlast.
    const { sent, tell } = useShareStore.getState();
    // Has to come before sendSharedContent, which calls tell(null) itself when no message came of
    // the share. The other way round, this report would follow that call and claim a success.
    sent({ roomId, name });
    if (!(await sendSharedContent(roomId, shared, note))) tell({ roomId, name, failed: true });
  }

  return (
    <Overlay open variant="confirm" title={translate("share.sendToName", { name })} onClose={onCancel}>
      <form
        className="dialog grid grid-cols-1 gap-3"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew, ending
          // the send.
          event.preventDefault();
          void send();
        }}
        data-testid="share-confirm"
      >
        <h2>{translate("share.title")}</h2>
        <p className="flex items-center gap-3 font-semibold">
          <Avatar src={avatarUrl} alt="" size={34} fallbackText={name} colorSeed={colorSeedOf(target)} />
          <span className="cut">{name}</span>
        </p>
        <ShareSummary shared={shared} />
        <div className="field">
          <span className="box">
            <input
              value={note}
              onChange={(event) => onNote(event.target.value)}
              placeholder={translate("share.note")}
              aria-label={translate("share.noteLabel")}
              autoComplete="off"
              data-testid="input-share-note"
            />
          </span>
        </div>
        <div className="dialog-actions mt-2">
          <ActionButton onClick={onCancel} data-testid="button-share-cancel">
            {translate("share.cancel")}
          </ActionButton>
          <ActionButton type="submit" tone="primary" data-testid="button-share-send">
            {translate("share.send")}
          </ActionButton>
        </div>
      </form>
    </Overlay>
  );
}
