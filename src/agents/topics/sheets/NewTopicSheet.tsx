import type { EarlierTries } from "../../../app/client/sending/sendMessageOnce.ts";
import { FormSheet } from "../../../app/ui/FormSheet.tsx";
import { LabeledTextBox } from "../../../app/ui/settings/LabeledTextBox.tsx";
import { useAttempt } from "../../../app/waiting/useAttempt.ts";
import { TOPIC_TITLE_MAX_CHARS } from "../../../model/topics/topicContent.ts";
import { translate } from "../../../text/translate.ts";
import { createFormDrafts } from "../../drafts/formDrafts.ts";
import { useFormDraft } from "../../drafts/useFormDraft.ts";
import { startTopic } from "../sendTopic.ts";

interface NewTopic {
  title: string;
  firstMessage: string;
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
  const { form, filled, change, discard, send } = useFormDraft(
    newTopics,
    roomId,
    () => ({ title: "", firstMessage: "", tries: new Map() }),
    ({ title, firstMessage }) => Boolean(title.trim() || firstMessage.trim()),
  );
  const { title, firstMessage, tries } = form;
  const { busy, error, attempt } = useAttempt("[topics] Failed to start a topic:");

  async function start(): Promise<void> {
    onStarted(await send(() => startTopic(roomId, title, firstMessage, tries)));
    onClose();
  }

  const submit = () => void attempt(start, translate("widgets.topics.startFailed"));

  return (
    <FormSheet
      title={translate("widgets.topics.newTopic")}
      busy={busy}
      filled={filled}
      error={error}
      cancel={translate("widgets.topics.cancel")}
      submit={{ label: translate("widgets.topics.start"), disabled: !title.trim(), testId: "button-start-topic" }}
      onSubmit={submit}
      onClose={() => {
        discard();
        onClose();
      }}
      testId="new-topic-sheet"
    >
      <LabeledTextBox
        label={translate("widgets.topics.titleLabel")}
        autoFocus
        maxLength={TOPIC_TITLE_MAX_CHARS}
        placeholder={translate("widgets.topics.titlePlaceholder")}
        value={title}
        onChange={(title) => change({ title })}
        testId="input-topic-title"
      />
      <label className="labelled">
        {translate("widgets.topics.firstMessage")}
        <textarea
          className="text-box min-h-18"
          placeholder={translate("widgets.topics.optional")}
          readOnly={busy}
          value={firstMessage}
          onChange={(event) => change({ firstMessage: event.target.value })}
          data-testid="input-topic-text"
        />
      </label>
    </FormSheet>
  );
}
