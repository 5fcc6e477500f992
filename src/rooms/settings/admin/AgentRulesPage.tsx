import type { Room } from "matrix-js-sdk";
import { type ReactNode, useState } from "react";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { DialogActions } from "../../../app/ui/DialogActions.tsx";
import { AlertText } from "../../../app/ui/settings/AlertText.tsx";
import { PanelHeader } from "../../../app/ui/settings/PanelHeader.tsx";
import { SettingsFootnote } from "../../../app/ui/settings/SettingsRow.tsx";
import { useIsMobileLayout } from "../../../app/ui/useIsMobileLayout.ts";
import { useAttempt } from "../../../app/waiting/useAttempt.ts";
import { ROOM_RULES_EVENT_TYPE } from "../../../messages/systemLines/systemLineTypes.ts";
import { translate } from "../../../text/translate.ts";
import { Subpage } from "../Subpage.tsx";
import { makeRoomRulesContent, ROOM_RULES_MAX_CHARS } from "./roomRules.ts";

interface RulesEditorProps {
  room: Room;
  /** Empty when there are none. */
  rules: string;
  title: string;
  onBack(): void;
  onSaved(rules: string): void;
}

interface AgentRulesPageProps extends Omit<RulesEditorProps, "title"> {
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
  const Frame = narrow ? NarrowPage : Subpage;
  return (
    <Frame title={title} onBack={editor.onBack}>
      <p className="hint">{intro}</p>
      {mayChange ? (
        <RulesEditor {...editor} title={title} />
      ) : (
        <>
          <p className="text-box wrap-anywhere whitespace-pre-wrap">{editor.rules || translate("chats.rules.none")}</p>
          <SettingsFootnote>{readOnlyNote}</SettingsFootnote>
        </>
      )}
    </Frame>
  );
}

function NarrowPage({ title, onBack, children }: { title: string; onBack(): void; children: ReactNode }) {
  const phone = useIsMobileLayout();
  return (
    <>
      {phone && <PanelHeader title={title} onBack={onBack} />}
      <div className="page stacked mx-auto w-full max-w-130">
        {!phone && (
          <>
            <button type="button" className="text-button justify-self-start px-0" onClick={onBack}>
              {translate("agents.team.title")}
            </button>
            <h2 className="type-title">{title}</h2>
          </>
        )}
        {children}
      </div>
    </>
  );
}

function RulesEditor({ room, rules, title, onBack, onSaved }: RulesEditorProps) {
  const [text, setText] = useState(rules);
  const { busy, error, attempt } = useAttempt("[RoomSettings] Failed to save the rules:");
  const { length } = text.trim();
  const tooLong = length > ROOM_RULES_MAX_CHARS;

  async function save(): Promise<void> {
    const content = makeRoomRulesContent(text);
    await room.client.sendStateEvent(room.roomId, ROOM_RULES_EVENT_TYPE, content);
    onSaved(content.text);
  }

  return (
    <>
      <textarea
        className="text-box"
        rows={10}
        aria-label={title}
        aria-invalid={tooLong}
        placeholder={translate("chats.rules.placeholder")}
        value={text}
        onChange={(event) => setText(event.target.value)}
      />
      <p className={`text-end type-note ${tooLong ? "text-danger" : "text-faint"}`}>
        {length.toLocaleString("en")} / {ROOM_RULES_MAX_CHARS.toLocaleString("en")}
      </p>
      {error && <AlertText>{error}</AlertText>}
      <DialogActions>
        <ActionButton onClick={onBack}>{translate("chats.cancel")}</ActionButton>
        <ActionButton
          tone="primary"
          busy={busy}
          disabled={tooLong || text.trim() === rules}
          onClick={() => void attempt(save, translate("chats.rules.saveFailed"))}
        >
          {translate("chats.save")}
        </ActionButton>
      </DialogActions>
    </>
  );
}
