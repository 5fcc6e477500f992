/*
 * Shows a topic's owner as a button that opens a list of the room's joined members, and sends the
 * choice as a topic change. Whether the picker is open is held twice: in component state for
 * drawing, and in a module variable that outlives the component. A new instance for the same topic
 * starts from that variable, and a timer clears it unless a picker opens again right away.
 */
import { Check, Pencil } from "lucide-react";
import { useEffect, useState } from "react";
import { useAttempt } from "../../../app/waiting/useAttempt.ts";
import type { Person } from "../../../model/people/person.ts";
import { PersonFace } from "../../../model/people/PersonLine.tsx";
import type { TopicRecord } from "../../../model/topics/foldTopic.ts";
import { fillTextSlot, TEXT_SLOT_MARK } from "../../../text/textSlot.ts";
import { translate } from "../../../text/translate.ts";
import { PeoplePickerRow } from "../../people/PeoplePickerRow.tsx";
import { PeoplePickerSheet } from "../../people/PeoplePickerSheet.tsx";
import { changeTopic } from "../sendTopic.ts";
import { useJoinedMembers } from "./useJoinedMembers.ts";

interface TopicOwnerPickerProps {
  roomId: string;
  topic: TopicRecord;
  nameOf: (userId: string) => string;
}

/** The topic whose picker is open. It stays so when the message that holds it is drawn anew. */
let openOwnerPickerRootId: string | undefined;
/** Runs when the message has gone, and isn't there anew at once. */
let forgetting: ReturnType<typeof setTimeout> | undefined;

/** Who answers for a topic, and the way to name somebody else. */
export function TopicOwnerPicker({ roomId, topic, nameOf }: TopicOwnerPickerProps) {
  const { rootId, owner } = topic;
  // Read only on mount: a redrawn message with the same root starts open, all others start closed.
  const [isOpen, setIsOpen] = useState(openOwnerPickerRootId === rootId);
  const { error, attempt } = useAttempt("[topics] Failed to change the owner:");
  const ownerName = owner ? nameOf(owner) : translate("widgets.topics.nobody");

  useEffect(() => {
    if (!isOpen) return undefined;
    // Cancels the clearing that the previous instance scheduled in its cleanup. Without this, the
    // timer would wipe the ID while the picker is open, and the next redraw would close it.
    clearTimeout(forgetting);
    // Taken when the picker opens, so that the cleanup can tell a redraw on the same page from a
    // move to another one.
    const page = location.pathname;
    const forget = () => void (openOwnerPickerRootId = undefined);
    return () => {
      // Whoever has left the page can be back before a timer has had its turn.
      if (location.pathname === page) forgetting = setTimeout(forget);
      else forget();
    };
  }, [isOpen]);

  function show(open: boolean): void {
    // Both copies change together, otherwise a redraw would bring back a picker that has been
    // closed.
    openOwnerPickerRootId = open ? rootId : undefined;
    setIsOpen(open);
  }

  function pick({ userId }: Person): void {
    // Closes before anything is sent, so an error appears next to the owner button and not in the
    // sheet. Picking the present owner just closes the picker, with no event sent.
    show(false);
    if (userId === owner) return;
    void attempt(() => changeTopic(roomId, rootId, { owner: userId }), translate("widgets.topics.notChanged"));
  }

  return (
    <>
      <button
        type="button"
        className="changeable owner"
        title={translate("widgets.topics.changeOwner")}
        aria-haspopup="dialog"
        onClick={() => show(true)}
        data-testid="button-topic-owner"
      >
        <span className="cut">
          {fillTextSlot(translate("widgets.topics.owner", { name: TEXT_SLOT_MARK }), <b key="name">{ownerName}</b>)}
        </span>
        <Pencil className="icon s12" aria-hidden />
      </button>
      {error && (
        <span className="text-danger" role="alert">
          {error}
        </span>
      )}
      {isOpen && <OwnerSheet roomId={roomId} owner={owner} onPick={pick} onClose={() => show(false)} />}
    </>
  );
}

interface OwnerSheetProps {
  roomId: string;
  owner: string | undefined;
  onPick: (person: Person) => void;
  onClose: () => void;
}

function OwnerSheet({ roomId, owner, onPick, onClose }: OwnerSheetProps) {
  const people = useJoinedMembers(roomId);
  return (
    <PeoplePickerSheet
      open
      onClose={onClose}
      title={translate("widgets.topics.ownerTitle")}
      people={people}
      onPick={onPick}
      testId="topic-owner"
      renderRow={(person, choose) => (
        <PeoplePickerRow
          picture={<PersonFace person={person} size={36} />}
          name={person.name}
          handle={person.userId.replace(/:.*$/, "")}
          on={person.userId === owner}
          onPick={choose}
          testId={`option-owner-${person.userId}`}
          check={<Check className="icon text-accent" aria-hidden />}
        />
      )}
    />
  );
}
