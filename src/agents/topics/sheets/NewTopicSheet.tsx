import { type SubmitEvent, useState } from "react";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { DialogActions } from "../../../app/ui/DialogActions.tsx";
import { Overlay, OverlayTitle } from "../../../app/ui/Overlay.tsx";
import { AlertText } from "../../../app/ui/settings/AlertText.tsx";
import { useAttempt } from "../../../app/waiting/useAttempt.ts";
import type { EarlierTries } from "../../../chat/sending/sendMessageOnce.ts";
import { translate } from "../../../text/translate.ts";
import { startTopic } from "../sendTopic.ts";
import { TOPIC_TITLE_MAX_CHARS } from "../topicContent.ts";

interface NewTopicSheetProps {
  roomId: string;
  onClose: () => void;
  onStarted: (rootId: string) => void;
}

export function NewTopicSheet({ roomId, onClose, onStarted }: NewTopicSheetProps) {
  const [title, setTitle] = useState("");
  const [firstMessage, setFirstMessage] = useState("");
  const [tries] = useState<EarlierTries>(() => new Map());
  const { busy, error, attempt } = useAttempt("[topics] Failed to start a topic:");
  const heading = translate("widgets.topics.newTopic");

  async function start(): Promise<void> {
    onStarted(await startTopic(roomId, title, firstMessage, tries));
    onClose();
  }

  function submit(event: SubmitEvent): void {
    event.preventDefault();
    void attempt(start, translate("widgets.topics.startFailed"));
  }

  return (
    <Overlay open onClose={() => busy || onClose()} title={heading} visibleTitle>
      <form className="dialog stacked" onSubmit={submit} data-testid="new-topic-sheet">
        <OverlayTitle>{heading}</OverlayTitle>
        <label className="labelled">
          {translate("widgets.topics.titleLabel")}
          <input
            className="text-box"
            autoFocus
            maxLength={TOPIC_TITLE_MAX_CHARS}
            placeholder={translate("widgets.topics.titlePlaceholder")}
            value={title}
            onChange={(event) => setTitle(event.target.value)}
            data-testid="input-topic-title"
          />
        </label>
        <label className="labelled">
          {translate("widgets.topics.firstMessage")}
          <textarea
            className="text-box min-h-18"
            placeholder={translate("widgets.topics.optional")}
            value={firstMessage}
            onChange={(event) => setFirstMessage(event.target.value)}
            data-testid="input-topic-text"
          />
        </label>
        {error && <AlertText>{error}</AlertText>}
        <DialogActions>
          <ActionButton disabled={busy} onClick={onClose}>
            {translate("widgets.topics.cancel")}
          </ActionButton>
          <ActionButton
            type="submit"
            tone="primary"
            busy={busy}
            disabled={!title.trim()}
            data-testid="button-start-topic"
          >
            {translate("widgets.topics.start")}
          </ActionButton>
        </DialogActions>
      </form>
    </Overlay>
  );
}
