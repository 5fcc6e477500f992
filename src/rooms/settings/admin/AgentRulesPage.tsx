/*
 * Shows a room's rules for agents, as an editor for those who may change them and as plain text
 * with a note for others. The page picks its frame, and holds the state of the save because both
 * the frame's way back and the editor need it. Typed text lives in a draft kept per room; saving
 * sends it as a state event, then ends the draft's save and reports the saved text to the parent.
 */
import type { Room } from "matrix-js-sdk";
import type { ReactNode } from "react";
import { withRateLimitRetry } from "../../../app/client/rateLimit.ts";
import { clientFor } from "../../../app/client/sending/clientFor.ts";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { DialogActions } from "../../../app/ui/DialogActions.tsx";
import { AgentsPageFrame } from "../../../app/ui/settings/AgentsPageFrame.tsx";
import { AlertText } from "../../../app/ui/settings/AlertText.tsx";
import { SettingsFootnote } from "../../../app/ui/settings/SettingsRow.tsx";
import { isTooLong } from "../../../app/values/isTooLong.ts";
import { useAttempt } from "../../../app/waiting/useAttempt.ts";
import { useLatest } from "../../../app/waiting/useLatest.ts";
import { ROOM_RULES_EVENT_TYPE } from "../../../model/messages/systemLineTypes.ts";
import { makeRoomRulesContent, ROOM_RULES_MAX_CHARS } from "../../../model/teams/roomRules.ts";
import { SavedMeanwhile } from "../../../model/unsent/SavedMeanwhile.tsx";
import { useUnsavedText } from "../../../model/unsent/useUnsavedText.ts";
import { translate } from "../../../text/translate.ts";
import { Subpage } from "../Subpage.tsx";

interface RulesEditorProps {
  room: Room;
  /** Empty when there are none. */
  rules: string;
  title: string;
  saving: ReturnType<typeof useAttempt>;
  onBack(): void;
  onSaved(rules: string): void;
}

/**
 * Callers give neither the title nor the saving state to the editor directly: the page fills in a
 * default title and creates the saving state itself.
 */
interface AgentRulesPageProps extends Omit<RulesEditorProps, "title" | "saving"> {
  mayChange: boolean;
  title?: string;
  intro?: string;
  readOnlyNote?: string;
  /** As a page of its own, in a narrow column, instead of inside a chat's settings. */
  narrow?: boolean;
}

/** The rules that every agent in a room reads. */
export function AgentRulesPage({
  mayChange,
  title = translate("chats.rules.title"),
  intro = translate("chats.rules.intro"),
  readOnlyNote = translate("chats.admin.adminsOnly"),
  narrow = false,
  ...editor
}: AgentRulesPageProps) {
  // Both frames are defined at module level and take the same props. A frame component created
  // during render would be a new type each time, and React would mount the editor anew, losing its
  // focus.
  const Frame = narrow ? NarrowPage : Subpage;
  // Kept here and not in the editor, since the way back has to know whether a save is running.
  const saving = useAttempt("[RoomSettings] Failed to save the rules:");
  // Whoever leaves meanwhile would never hear that it has failed.
  const onBack = () => void (saving.busy || editor.onBack());
  return (
    <Frame title={title} onBack={onBack}>
      <p className="hint">{intro}</p>
      {mayChange ? (
        <RulesEditor {...editor} title={title} saving={saving} onBack={onBack} />
      ) : (
        <>
          <p className="text-box wrap-anywhere whitespace-pre-wrap">{editor.rules || translate("chats.rules.none")}</p>
          <SettingsFootnote>{readOnlyNote}</SettingsFootnote>
        </>
      )}
    </Frame>
  );
}

/**
 * Wraps the content in the frame of the agents' pages, with the same title, onBack and children
 * that Subpage takes.
 */
function NarrowPage({ title, onBack, children }: { title: string; onBack(): void; children: ReactNode }) {
  return (
    <AgentsPageFrame title={title} back={translate("agents.team.title")} onBack={onBack}>
      <div className="stacked">{children}</div>
    </AgentsPageFrame>
  );
}

/**
 * Saving is possible when the text fits the limit, differs from the stored rules once trimmed, and
 * no other saved version is waiting for the user's decision. Adding just a space at the end
 * therefore leaves the button disabled.
 */
function RulesEditor({ room, rules, title, saving: { busy, error, attempt }, onBack, onSaved }: RulesEditorProps) {
  const draft = useUnsavedText(rules, `${room.roomId} rules`);
  const { text } = draft;
  const runs = useLatest();
  const tooLong = isTooLong(text, ROOM_RULES_MAX_CHARS);

  // The content is built before the first await, so what is sent is the text as it stood at the
  // click. A rejected send skips the lines after it: the parent isn't told, and the page stays
  // open with the error.
  async function save(): Promise<void> {
    const content = makeRoomRulesContent(text);
    const isShown = runs.begin();
    const endSave = draft.beginSave(text);
    const client = await clientFor(room.roomId);
    await withRateLimitRetry(() => client.sendStateEvent(room.roomId, ROOM_RULES_EVENT_TYPE, content));
    endSave();
    // Passes on the text from the sent content, not the raw draft, so the parent shows what the
    // room now holds. The check comes after the awaits because the editor may have gone from view
    // by then.
    if (isShown()) onSaved(content.text);
  }

  // Drops the draft before going back, whereas the frame's way back leaves it as it is.
  function cancel(): void {
    draft.write(undefined);
    onBack();
  }

  return (
    <>
      <textarea
        className="text-box"
        rows={10}
        aria-label={title}
        aria-invalid={tooLong}
        placeholder={translate("chats.rules.placeholder")}
        readOnly={busy}
        value={text}
        onChange={(event) => draft.write(event.target.value)}
      />
      <p className={`text-end type-note ${tooLong ? "text-danger" : "text-faint"}`}>
        {text.trim().length.toLocaleString("en")} / {ROOM_RULES_MAX_CHARS.toLocaleString("en")}
      </p>
      <SavedMeanwhile draft={draft} />
      {error && <AlertText>{error}</AlertText>}
      <DialogActions>
        <ActionButton disabled={busy} onClick={cancel}>
          {translate("chats.cancel")}
        </ActionButton>
        <ActionButton
          tone="primary"
          busy={busy}
          disabled={tooLong || text.trim() === rules || draft.other !== undefined}
          onClick={() => void attempt(save, translate("chats.rules.saveFailed"))}
        >
          {translate("chats.save")}
        </ActionButton>
      </DialogActions>
    </>
  );
}
