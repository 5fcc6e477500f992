/*
 * Leads from picking people to an open chat, in up to three steps. The step, the people and the
 * group details sit together in one form draft that the steps read and change, while the search
 * text, the question before leaving and an incomplete result are local state. A direct chat and a
 * group are both made through openChat, which then goes to the room or first shows who couldn't be
 * invited.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { useState } from "react";
import { useNavigate } from "react-router";
import { nextClient } from "../../app/client/sending/clientFor.ts";
import { chatPath } from "../../app/links/chatPath.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { DiscardDialog } from "../../app/ui/DiscardDialog.tsx";
import { Overlay, OverlayTitle } from "../../app/ui/Overlay.tsx";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";
import { SettingsButton } from "../../app/ui/settings/SettingsButton.tsx";
import { useAttempt } from "../../app/waiting/useAttempt.ts";
import type { Person } from "../../model/people/person.ts";
import { PersonLine } from "../../model/people/PersonLine.tsx";
import { createFormDrafts } from "../../model/unsent/forms/formDrafts.ts";
import { useFormDraft } from "../../model/unsent/forms/useFormDraft.ts";
import { translate } from "../../text/translate.ts";
import { createDMRoom } from "../direct/createDMRoom.ts";
import { useEscapeGoesBack } from "../settings/useEscapeGoesBack.ts";
import { createGroup, type GroupDetails, type MadeGroup, NO_DETAILS } from "./createGroup.ts";
import { GroupStep } from "./GroupStep.tsx";
import { NotAllInvited } from "./NotAllInvited.tsx";
import { PeopleStep } from "./PeopleStep.tsx";

interface NewChat {
  /**
   * From "people", exactly one pick leads to "choice", and none or several lead straight to
   * "group". "choice" can still turn into "group".
   */
  step: "people" | "choice" | "group";
  picked: readonly Person[];
  details: GroupDetails;
}

/**
 * Created once for the module, outside the component. The dialog uses the single key "new" in it.
 */
const newChats = createFormDrafts<NewChat>("new chat");

const EMPTY: NewChat = { step: "people", picked: [], details: NO_DETAILS };

/** One person alone is picked again as quickly as a question is answered. */
const isFilled = ({ picked, details: { name, description, photo } }: NewChat) =>
  picked.length > 1 || Boolean(name.trim() || description.trim() || photo);

/** Picks people, then opens the direct chat with one of them or makes a group. */
export function NewChatDialog({ onClose }: { onClose(): void }) {
  const navigate = useNavigate();
  const { form, filled, change, discard, send } = useFormDraft(newChats, "new", () => EMPTY, isFilled);
  const { step, picked, details } = form;
  const [query, setQuery] = useState("");
  const [leaving, setLeaving] = useState(false);
  // Set when a group exists but somebody is missing in it. From then on the notice replaces the
  // whole dialog.
  const [incomplete, setIncomplete] = useState<MadeGroup>();
  const { busy, error, attempt } = useAttempt("[NewChat] Couldn't create the chat:");
  // Defined for exactly one pick. With none or with two it is undefined, which also keeps the
  // choice step from rendering without a person.
  const only = picked.length === 1 ? picked[0] : undefined;
  const title = translate(step === "group" ? "chats.newChat.groupInfo" : "chats.newChat.title");

  // Retraces the way here: from the group step with one pick to the choice, with three picks to
  // the people, since they never saw a choice. From the choice it leads to the people.
  const back = () => change({ step: step === "group" && only ? "choice" : "people" });
  // While a room is being made, Escape does nothing here. The condition is false on the first
  // step, which has nothing before it, and once the notice about missing people is up.
  useEscapeGoesBack(() => busy || back(), step !== "people" && !incomplete);

  // A request under way can't be left, and a filled form asks first. One picked person with no
  // details doesn't count as filled, so that closes at once.
  function close(): void {
    if (busy) return;
    if (filled) setLeaving(true);
    else onClose();
  }

  function goTo(path: string): void {
    onClose();
    void navigate(path);
  }

  // Runs either way of making a room inside one attempt, so both share the busy state and the
  // error text. A result without a missing list, as a direct chat may give, counts as complete.
  function openChat(make: (client: MatrixClient) => Promise<Partial<MadeGroup> & { roomId: string }>): void {
    void attempt(async () => {
      // The client is asked for inside the call and not at render, so a second try after a failure
      // doesn't reuse the one from the first.
      const { roomId, missing = [] } = await send(async () => make(await nextClient()));
      if (missing.length > 0) setIncomplete({ roomId, missing });
      else goTo(chatPath(roomId));
    }, translate("chats.newChat.createFailed"));
  }

  const openDirectChat = ({ userId, name, avatarUrl }: Person) =>
    openChat((client) => createDMRoom({ client, userId, displayName: name, avatarUrl }));

  // The room has already been made, so there is no way back to the form from here. This return has
  // to stay below all the hooks, as React needs them called in the same order in each render.
  if (incomplete) {
    return <NotAllInvited missing={incomplete.missing} onOpen={() => goTo(chatPath(incomplete.roomId))} />;
  }
  return (
    <Overlay open onClose={close} title={title} visibleTitle className="new-chat">
      <header className="step-head">
        {step === "people" ? (
          <ActionButton aria-label={translate("chats.newChat.close")} onClick={close}>
            {translate("chats.cancel")}
          </ActionButton>
        ) : (
          <ActionButton disabled={busy} onClick={back}>
            {translate("chats.back")}
          </ActionButton>
        )}
        <OverlayTitle>{title}</OverlayTitle>
        {step === "people" && (
          <ActionButton tone="primary" onClick={() => change({ step: only ? "choice" : "group" })}>
            {translate("chats.newChat.next")}
          </ActionButton>
        )}
      </header>
      {error && <AlertText>{error}</AlertText>}
      {step === "people" && (
        <PeopleStep
          query={query}
          picked={picked}
          onQuery={setQuery}
          onPicked={(picked) => change({ picked })}
          onContacts={() => goTo("/contacts")}
        />
      )}
      {step === "choice" && only && (
        <div className="stacked p-5">
          <div className="person-row p-0">
            <PersonLine person={only} size={48} presence />
          </div>
          <p className="hint">{translate("chats.newChat.choiceHint")}</p>
          <SettingsButton busy={busy} onClick={() => openDirectChat(only)}>
            <span className="cut px-3">
              {translate(busy ? "chats.newChat.opening" : "chats.newChat.goToChat", { name: only.name })}
            </span>
          </SettingsButton>
          <SettingsButton tone="secondary" disabled={busy} onClick={() => change({ step: "group" })}>
            {translate("chats.newChat.groupInstead")}
          </SettingsButton>
        </div>
      )}
      {step === "group" && (
        <GroupStep
          people={picked}
          details={details}
          busy={busy}
          onChange={(details) => change({ details })}
          onCreate={(chosen) => openChat((client) => createGroup(client, picked, chosen))}
        />
      )}
      <DiscardDialog
        open={leaving}
        title={translate("chats.newChat.discardTitle")}
        what="new-group"
        onKeep={() => setLeaving(false)}
        onDiscard={() => {
          // Drops the draft, then closes. The other answer only takes the question away and leaves
          // the step, the people and the details as they were.
          discard();
          onClose();
        }}
      />
    </Overlay>
  );
}
