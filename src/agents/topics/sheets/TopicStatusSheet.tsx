/*
 * Edits a topic's title, status, needed person and note in one form, or makes a thread a topic
 * when none is given. The draft keeps just the fields that the user touched. On each render
 * formOfTopic lays them over the current topic for display, and changeOfForm reduces them to what
 * has to be sent. Submitting runs set within useAttempt: it sends through the draft, then closes
 * the sheet.
 */
import { shallow } from "zustand/shallow";
import type { EarlierTries } from "../../../app/client/sending/sendMessageOnce.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { ChoiceCards } from "../../../app/ui/ChoiceCards.tsx";
import { FormSheet } from "../../../app/ui/FormSheet.tsx";
import { LabeledTextBox } from "../../../app/ui/settings/LabeledTextBox.tsx";
import { isTooLong } from "../../../app/values/isTooLong.ts";
import { useAttempt } from "../../../app/waiting/useAttempt.ts";
import type { TopicRecord } from "../../../model/topics/foldTopic.ts";
import { TOPIC_NOTE_MAX_CHARS, TOPIC_STATUSES, TOPIC_TITLE_MAX_CHARS } from "../../../model/topics/topicContent.ts";
import { createFormDrafts } from "../../../model/unsent/forms/formDrafts.ts";
import { useFormDraft } from "../../../model/unsent/forms/useFormDraft.ts";
import { translate } from "../../../text/translate.ts";
import { changeTopic } from "../sendTopic.ts";
import { TopicStatusChip } from "../TopicStatusChip.tsx";
import { changeOfForm, formOfTopic, type TopicForm } from "./topicForm.ts";
import { useJoinedMembers } from "./useJoinedMembers.ts";

/**
 * An absent key in typed means the topic's own value, while an empty string means that the user
 * cleared the field. The tries belong to the same draft, so that a repeated submit hands
 * changeTopic the same map as the one before.
 */
interface TopicChange {
  typed: Partial<TopicForm>;
  tries: EarlierTries;
}

/** By the topic's root. */
const topicChanges = createFormDrafts<TopicChange>("topic status");

interface TopicStatusSheetProps {
  roomId: string;
  rootId: string;
  /** Nothing for a thread that is to become one. */
  topic?: TopicRecord;
  onClose: () => void;
}

/** Says where a topic stands, or makes a thread one. */
export function TopicStatusSheet({ roomId, rootId, topic, onClose }: TopicStatusSheetProps) {
  const me = useSessionStore((state) => state.userId);
  // The last function looks for typed text: a title unlike the topic's, or a note that isn't
  // blank. A chosen status or person alone doesn't count. For a topic titled "Copy", typed {
  // status: "done" } gives false and { note: "x" } gives true.
  const draft = useFormDraft(
    topicChanges,
    rootId,
    () => ({ typed: {}, tries: new Map() }),
    ({ typed: { title = topic?.title ?? "", note = "" } }) => title !== (topic?.title ?? "") || note.trim() !== "",
  );
  const { typed, tries } = draft.form;
  const form = formOfTopic(topic, typed);
  const { busy, error, attempt } = useAttempt("[topics] Failed to change a topic:");
  const heading = translate(topic ? "widgets.topics.statusTitle" : "widgets.topics.makeTopic");
  // Undefined when nothing differs from the topic or something required is lacking, such as the
  // person for "needs". Somebody chosen before switching to another status stays in typed, but
  // changeOfForm leaves them out.
  const change = changeOfForm(topic, typed);
  // A try that seemed to fail can have arrived, and leaves nothing to send.
  const isSet = tries.size > 0 && shallow(form, formOfTopic(topic, {}));
  const tooLong = isTooLong(form.title, TOPIC_TITLE_MAX_CHARS) || isTooLong(form.note, TOPIC_NOTE_MAX_CHARS);
  // Spreads the earlier typed fields first, so that editing one keeps the others. Spreading form
  // instead would mark untouched fields as typed, and they would then hide what others change in
  // the topic meanwhile.
  const write = (fields: Partial<TopicForm>) => draft.change({ typed: { ...typed, ...fields } });

  // Without a change there is still a way in here: isSet enables the button when an earlier try
  // has arrived after all, and then the sheet just closes. If the send rejects, onClose isn't
  // reached and the sheet stays open.
  async function set(): Promise<void> {
    if (change) await draft.send(() => changeTopic(roomId, rootId, change, tries));
    onClose();
  }

  const submit = () => void attempt(set, translate("widgets.topics.changeFailed"));

  return (
    <FormSheet
      title={heading}
      busy={busy}
      filled={draft.filled}
      error={error}
      cancel={translate("widgets.topics.cancel")}
      submit={{
        label: translate("widgets.topics.set"),
        disabled: (!change && !isSet) || tooLong,
        testId: "button-set-topic-status",
      }}
      onSubmit={submit}
      onClose={() => {
        // Leaving through the form gives up the draft. The close in set skips this step, as the
        // draft has gone through draft.send there.
        draft.discard();
        onClose();
      }}
      testId="topic-status-sheet"
    >
      <LabeledTextBox
        label={translate("widgets.topics.titleLabel")}
        max={TOPIC_TITLE_MAX_CHARS}
        placeholder={translate("widgets.topics.titlePlaceholder")}
        value={form.title}
        onChange={(title) => write({ title })}
        testId="input-topic-sheet-title"
      />
      <ChoiceCards
        name="topic-status"
        label={translate("widgets.topics.statusTitle")}
        values={TOPIC_STATUSES}
        chosen={form.status}
        onChoose={(status) => write({ status })}
        renderChoice={(status) => (
          <TopicStatusChip topic={{ status, needs: me ?? undefined }} me={me} nameOf={String} />
        )}
        testId="option-status"
      />
      {form.status === "needs" && (
        <WhoItNeeds roomId={roomId} me={me} needs={form.needs} onChoose={(needs) => write({ needs })} />
      )}
      <LabeledTextBox
        label={translate("widgets.topics.noteLabel")}
        max={TOPIC_NOTE_MAX_CHARS}
        placeholder={translate("widgets.topics.notePlaceholder")}
        value={form.note}
        onChange={(note) => write({ note })}
        testId="input-topic-note"
      />
    </FormSheet>
  );
}

interface WhoItNeedsProps {
  roomId: string;
  me: string | null;
  /**
   * Empty while nobody is chosen, which matches no member and leaves every radio button unchecked.
   */
  needs: string;
  onChoose: (userId: string) => void;
}

function WhoItNeeds({ roomId, me, needs, onChoose }: WhoItNeedsProps) {
  const byName = useJoinedMembers(roomId);
  // Puts the user first: comparing them with somebody else gives 0 - 1 = -1. Two others give 0,
  // and as the sort is stable they keep their order by name. toSorted makes a copy, so the
  // memoized array from useJoinedMembers stays as it is.
  const members = byName.toSorted((one, other) => Number(other.userId === me) - Number(one.userId === me));
  const label = translate("widgets.topics.whoItNeeds");
  return (
    <div className="labelled">
      {label}
      <div className="who-it-needs" role="radiogroup" aria-label={label}>
        {members.map(({ userId, name }) => (
          <label key={userId} className="chip" data-testid={`option-needs-${userId}`}>
            <input
              type="radio"
              name="who-it-needs"
              className="sr-only"
              checked={userId === needs}
              onChange={() => onChoose(userId)}
            />
            <span className="cut">{userId === me ? translate("widgets.topics.youName") : name}</span>
          </label>
        ))}
      </div>
    </div>
  );
}
