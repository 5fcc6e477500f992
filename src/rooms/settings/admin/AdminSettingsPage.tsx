/*
 * Lets those with the right decide whether newcomers can read a room's earlier messages, and leads
 * to the rules for its agents. Both values are read from room state, and each has its own check of
 * the user's rights. The switch writes at once, while the rules are edited on a page that replaces
 * this one. After a successful write the new value is handed back to the state hook, so that it
 * shows here.
 */
import { EventType, HistoryVisibility, type Room } from "matrix-js-sdk";
import { useState } from "react";
import { clientFor } from "../../../app/client/sending/clientFor.ts";
import { AlertText } from "../../../app/ui/settings/AlertText.tsx";
import { CardGroup, SettingsFootnote, SettingsRow } from "../../../app/ui/settings/SettingsRow.tsx";
import { ToggleSwitch } from "../../../app/ui/settings/ToggleSwitch.tsx";
import { useAttempt } from "../../../app/waiting/useAttempt.ts";
import { ROOM_RULES_EVENT_TYPE } from "../../../model/messages/systemLineTypes.ts";
import { makeRoomRulesContent, rulesOnOneLine } from "../../../model/teams/roomRules.ts";
import { translate } from "../../../text/translate.ts";
import { useRoomRights, useStateText } from "../roomState.ts";
import { Subpage } from "../Subpage.tsx";
import { AgentRulesPage } from "./AgentRulesPage.tsx";

/** A room that says nothing about its history shares it. */
const SHARED_HISTORY: readonly string[] = ["", HistoryVisibility.Shared, HistoryVisibility.WorldReadable];

export function AdminSettingsPage({ room, onBack }: { room: Room; onBack(): void }) {
  // The right is asked for per event type, so a user may be allowed to change one of the two
  // settings and not the other.
  const { mayChange } = useRoomRights(room);
  const history = useStateText(room, EventType.RoomHistoryVisibility, "history_visibility");
  const storedRules = useStateText(room, ROOM_RULES_EVENT_TYPE, "text");
  // The stored text goes through the same function that shapes rules before they are sent, so the
  // editor compares its draft with text of the same form.
  const rules = makeRoomRulesContent(storedRules.text).text;
  const [onRules, setOnRules] = useState(false);
  const { busy, error, attempt } = useAttempt("[RoomSettings] Failed to change the history's visibility:");
  const mayChangeHistory = mayChange(EventType.RoomHistoryVisibility);
  const mayChangeRules = mayChange(ROOM_RULES_EVENT_TYPE);

  // The switch knows two states, but a room can have more. A world-readable room shows as on;
  // switching it off writes "joined", and on again writes "shared", so the first value doesn't
  // come back.
  async function shareHistory(shared: boolean): Promise<void> {
    const visibility = shared ? HistoryVisibility.Shared : HistoryVisibility.Joined;
    const client = await clientFor(room.roomId);
    await client.sendStateEvent(room.roomId, EventType.RoomHistoryVisibility, { history_visibility: visibility });
    // Comes after the awaited send: if that is rejected, the switch keeps showing the stored
    // value.
    history.showSaved(visibility);
  }

  // Going back from the rules only clears this flag, so the user lands on this page and not on the
  // main settings.
  if (onRules) {
    return (
      <AgentRulesPage
        room={room}
        rules={rules}
        mayChange={mayChangeRules}
        onBack={() => setOnRules(false)}
        onSaved={(saved) => {
          // Shown before the page changes, so the row with the rules has the new text when it
          // appears.
          storedRules.showSaved(saved);
          setOnRules(false);
        }}
      />
    );
  }
  return (
    <Subpage title={translate("chats.admin.title")} onBack={onBack}>
      <CardGroup>
        <div className="settings-row py-3">
          <span className="words basis-0">
            {translate("chats.admin.newcomersRead")}
            <small>{translate("chats.admin.newcomersReadHint")}</small>
          </span>
          <ToggleSwitch
            label={translate("chats.admin.newcomersRead")}
            checked={SHARED_HISTORY.includes(history.text)}
            disabled={!mayChangeHistory || busy}
            onChange={(shared) => void attempt(() => shareHistory(shared), translate("chats.admin.settingFailed"))}
          />
        </div>
        <SettingsRow
          label={translate("chats.rules.title")}
          sub={<span className="cut block">{rulesOnOneLine(rules) || translate("chats.admin.noRulesYet")}</span>}
          onClick={() => setOnRules(true)}
        />
      </CardGroup>
      {error && <AlertText>{error}</AlertText>}
      <SettingsFootnote>
        {translate(mayChangeHistory || mayChangeRules ? "chats.admin.adminsOnlyMore" : "chats.admin.adminsOnly")}
      </SettingsFootnote>
    </Subpage>
  );
}
