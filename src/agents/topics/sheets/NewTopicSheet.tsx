/*
 * Shows the form that starts a topic in a room and keeps its unsent input as a draft. Typing goes
 * through change into the room's draft, and submitting runs start inside attempt, which supplies
 * the busy state and the error text. Once the topic is sent, the parent first gets the new root's
 * ID and then closes the sheet.
 */
import type { EarlierTries } from "../../../app/client/sending/sendMessageOnce.ts";
import { FormSheet } from "../../../app/ui/FormSheet.tsx";
import { LabeledTextArea } from "../../../app/ui/settings/LabeledTextArea.tsx";
import { LabeledTextBox } from "../../../app/ui/settings/LabeledTextBox.tsx";
import { isTooLong } from "../../../app/values/isTooLong.ts";
import { useAttempt } from "../../../app/waiting/useAttempt.ts";
import { TOPIC_TITLE_MAX_CHARS } from "../../../model/topics/topicContent.ts";
import { createFormDrafts } from "../../../model/unsent/forms/formDrafts.ts";
import { useFormDraft } from "../../../model/unsent/forms/useFormDraft.ts";
import { translate } from "../../../text/translate.ts";
import { startTopic } from "../sendTopic.ts";

interface NewTopic {
  title: string;
  firstMessage: string;
  /**
   * Kept with the text, so that a second submit hands sendMessageOnce the same record of earlier
   * tries as the first.
   */
  tries: EarlierTries;
}

/** By room. */
const newTopics = createFormDrafts<NewTopic>("new topic");

interface NewTopicSheetProps {
  roomId: string;
  onClose: () => void;
  onStarted: (rootId: string) => void;
}

export function NewTopicSheet({ roomId, onClose, onStarted }: NewTopicSheetProps) {
  // The form counts as filled once either field holds more than spaces.
  const { form, filled, change, discard, send } = useFormDraft(
    newTopics,
    roomId,
    () => ({ title: "", firstMessage: "", tries: new Map() }),
    ({ title, firstMessage }) => Boolean(title.trim() || firstMessage.trim()),
  );
  const { title, firstMessage, tries } = form;
  const { busy, error, attempt } = useAttempt("[topics] Failed to start a topic:");

  async function start(): Promise<void> {
    // If the send rejects, neither callback runs: the sheet stays open with its input, and attempt
    // has the error to show.
    onStarted(await send(() => startTopic(roomId, title, firstMessage, tries)));
    onClose();
  }

  const submit = () => void attempt(start, translate("widgets.topics.startFailed"));

  // The title decides whether the topic can start: one of only spaces, or one over the limit,
  // disables the button, while the first message may stay empty.
  return (
    <FormSheet
      title={translate("widgets.topics.newTopic")}
      busy={busy}
      filled={filled}
      error={error}
      cancel={translate("widgets.topics.cancel")}
      submit={{
        label: translate("widgets.topics.start"),
        disabled: !title.trim() || isTooLong(title, TOPIC_TITLE_MAX_CHARS),
        testId: "button-start-topic",
      }}
      onSubmit={submit}
      onClose={() => {
        // Closing the form by hand gives up the draft. The close after a successful start calls
        // the parent's onClose directly and doesn't pass here.
        discard();
        onClose();
      }}
      testId="new-topic-sheet"
    >
      <LabeledTextBox
        label={translate("widgets.topics.titleLabel")}
        autoFocus
        max={TOPIC_TITLE_MAX_CHARS}
        placeholder={translate("widgets.topics.titlePlaceholder")}
        value={title}
        onChange={(title) => change({ title })}
        testId="input-topic-title"
      />
      <LabeledTextArea
        label={translate("widgets.topics.firstMessage")}
        placeholder={translate("widgets.topics.optional")}
        readOnly={busy}
        value={firstMessage}
        onChange={(firstMessage) => change({ firstMessage })}
        testId="input-topic-text"
      />
    </FormSheet>
  );
}
