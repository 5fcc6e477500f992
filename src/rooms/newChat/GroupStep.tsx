/*
 * Renders the form for a group's photo, name and description, with its members below. It keeps no
 * details of its own: each edit goes up through onChange and comes back as a prop. Submitting
 * hands the current details to onCreate, while skipping hands over empty ones.
 */
import { UsersRound } from "lucide-react";
import { type SubmitEvent, useCallback } from "react";
import { inertBlob } from "../../app/media/cache/inertBlob.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { LabeledTextArea } from "../../app/ui/settings/LabeledTextArea.tsx";
import { LabeledTextBox } from "../../app/ui/settings/LabeledTextBox.tsx";
import { SettingsButton } from "../../app/ui/settings/SettingsButton.tsx";
import { isTooLong } from "../../app/values/isTooLong.ts";
import type { Person } from "../../model/people/person.ts";
import { PersonFace } from "../../model/people/PersonLine.tsx";
import { useProfileStore } from "../../model/people/profileStore.ts";
import { translate } from "../../text/translate.ts";
import { PhotoButton } from "../PhotoButton.tsx";
import { type GroupDetails, namesWithYou, NO_DETAILS } from "./createGroup.ts";

/**
 * Both limits serve twice, as the max of their field and in the check before submitting.
 */
const NAME_MAX = 128;
const DESCRIPTION_MAX = 500;

interface GroupStepProps {
  /**
   * Can be empty. Then the skip button is left out, so the group needs a typed name.
   */
  people: readonly Person[];
  details: GroupDetails;
  busy: boolean;
  /**
   * Takes the whole new details, not a patch, so each caller spreads the old ones first or the
   * other fields would be lost.
   */
  onChange(details: GroupDetails): void;
  /**
   * Gets the details as an argument because skipping creates with NO_DETAILS without touching what
   * was typed.
   */
  onCreate(details: GroupDetails): void;
}

export function GroupStep({ people, details, busy, onChange, onCreate }: GroupStepProps) {
  const tooLong = isTooLong(details.name, NAME_MAX) || isTooLong(details.description, DESCRIPTION_MAX);
  function submit(event: SubmitEvent): void {
    event.preventDefault();
    // The same condition disables the button. Checking it here too keeps overlong details from
    // being passed on, however the submit event came about.
    if (!tooLong) onCreate(details);
  }
  return (
    <form className="stacked p-5" onSubmit={submit}>
      <PhotoButton
        label={translate("chats.newChat.choosePhoto")}
        disabled={busy}
        onPick={(photo) => onChange({ ...details, photo })}
      >
        <span className="avatar bg-accent-tint text-accent [--size:64px]">
          {details.photo ? <PhotoPreview photo={details.photo} /> : <UsersRound className="icon s24" aria-hidden />}
        </span>
      </PhotoButton>
      {details.photo && <p className="hint cut text-center">{details.photo.name}</p>}
      <LabeledTextBox
        label={translate("chats.newChat.groupName")}
        autoFocus
        max={NAME_MAX}
        disabled={busy}
        placeholder={translate("chats.newChat.groupNamePlaceholder")}
        value={details.name}
        onChange={(name) => onChange({ ...details, name })}
      />
      <LabeledTextArea
        label={`${translate("chats.newChat.description")} ${translate("chats.newChat.optional")}`}
        max={DESCRIPTION_MAX}
        disabled={busy}
        placeholder={translate("chats.newChat.descriptionPlaceholder")}
        value={details.description}
        onChange={(description) => onChange({ ...details, description })}
      />
      <Members people={people} />
      <SettingsButton type="submit" busy={busy} disabled={!details.name.trim() || tooLong}>
        {translate(busy ? "chats.newChat.creating" : "chats.newChat.createGroup")}
      </SettingsButton>
      {people.length > 0 && (
        <ActionButton disabled={busy} onClick={() => onCreate(NO_DETAILS)}>
          {translate("chats.newChat.skip")}
        </ActionButton>
      )}
    </form>
  );
}

/**
 * Shows the picked file through a blob URL that lives as long as the image element shows this
 * file.
 */
function PhotoPreview({ photo }: { photo: File }) {
  // The callback keeps its identity until the photo changes, so typing a name doesn't make a new
  // URL with each render. With another photo, React runs the cleanup of the old callback before it
  // calls the new one.
  const show = useCallback(
    (image: HTMLImageElement) => {
      const url = URL.createObjectURL(inertBlob(photo));
      image.setAttribute("src", url);
      // Without this the browser would hold on to the blob for as long as the page is open.
      return () => URL.revokeObjectURL(url);
    },
    [photo],
  );
  return <img ref={show} className="avatar" alt={translate("chats.newChat.photoPreview")} />;
}

/**
 * The user isn't among the picked people, so their own face and the 1 in the count are added here.
 * With two people picked, the count is 3 and the names end with the user.
 */
function Members({ people }: { people: readonly Person[] }) {
  const userId = useSessionStore((state) => state.userId) ?? "";
  const { displayName, avatarUrl } = useProfileStore();
  // Uses || and not ??, so that an empty display name or user id also falls through to the next
  // choice.
  const me = { userId, name: displayName || userId || translate("chats.you"), avatarUrl };
  return (
    <>
      <div className="flex flex-wrap gap-1">
        {people.map((person) => (
          <PersonFace key={person.userId} person={person} size={28} />
        ))}
        <span data-testid="new-group-own-avatar">
          <PersonFace person={me} size={28} />
        </span>
      </div>
      <p className="hint">
        {translate("chats.newChat.members", { count: people.length + 1, names: namesWithYou(people) })}
      </p>
    </>
  );
}
