import type { MatrixClient } from "matrix-js-sdk";
import { useState } from "react";
import { useNavigate } from "react-router";
import { getClient } from "../../app/client/clientState.ts";
import { chatPath } from "../../app/links/chatPath.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { Overlay, OverlayTitle } from "../../app/ui/Overlay.tsx";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";
import { SettingsButton } from "../../app/ui/settings/SettingsButton.tsx";
import { useAttempt } from "../../app/waiting/useAttempt.ts";
import type { Person } from "../../model/people/person.ts";
import { PersonLine } from "../../model/people/PersonLine.tsx";
import { translate } from "../../text/translate.ts";
import { createDMRoom } from "../direct/createDMRoom.ts";
import { createGroup, NO_DETAILS } from "./createGroup.ts";
import { GroupStep } from "./GroupStep.tsx";
import { PeopleStep } from "./PeopleStep.tsx";

/** Picks people, then opens the direct chat with one of them or makes a group. */
export function NewChatDialog({ onClose }: { onClose(): void }) {
  const navigate = useNavigate();
  const [step, setStep] = useState<"people" | "choice" | "group">("people");
  const [query, setQuery] = useState("");
  const [picked, setPicked] = useState<readonly Person[]>([]);
  const [details, setDetails] = useState(NO_DETAILS);
  const { busy, error, attempt } = useAttempt("[NewChat] Couldn't create the chat:");
  const only = picked.length === 1 ? picked[0] : undefined;
  const title = translate(step === "group" ? "chats.newChat.groupInfo" : "chats.newChat.title");

  function goTo(path: string): void {
    onClose();
    void navigate(path);
  }

  function openChat(make: (client: MatrixClient) => Promise<string>): void {
    const client = getClient();
    if (client) void attempt(async () => goTo(chatPath(await make(client))), translate("chats.newChat.createFailed"));
  }

  const openDirectChat = ({ userId, name, avatarUrl }: Person) =>
    openChat(async (client) => (await createDMRoom({ client, userId, displayName: name, avatarUrl })).roomId);

  return (
    <Overlay open onClose={() => busy || onClose()} title={title} visibleTitle className="new-chat">
      <header className="step-head">
        {step === "people" ? (
          <ActionButton aria-label={translate("chats.newChat.close")} onClick={onClose}>
            {translate("chats.cancel")}
          </ActionButton>
        ) : (
          <ActionButton disabled={busy} onClick={() => setStep(step === "group" && only ? "choice" : "people")}>
            {translate("chats.back")}
          </ActionButton>
        )}
        <OverlayTitle>{title}</OverlayTitle>
        {step === "people" && (
          <ActionButton tone="primary" onClick={() => setStep(only ? "choice" : "group")}>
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
          onPicked={setPicked}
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
          <SettingsButton tone="secondary" disabled={busy} onClick={() => setStep("group")}>
            {translate("chats.newChat.groupInstead")}
          </SettingsButton>
        </div>
      )}
      {step === "group" && (
        <GroupStep
          people={picked}
          details={details}
          busy={busy}
          onChange={setDetails}
          onCreate={(chosen) => openChat((client) => createGroup(client, picked, chosen))}
        />
      )}
    </Overlay>
  );
}
