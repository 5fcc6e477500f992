/*
 * Lets the user pick the chat that a share goes to, with a search field over the list and a
 * confirmation on top once a chat is chosen. Search text, note and target live together in one
 * state, tied to the share they were made for. Closing clears the share at once, unless a note has
 * been written: then the user is asked first.
 */
import { X } from "lucide-react";
import { useEffect, useState } from "react";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { DiscardDialog } from "../../app/ui/DiscardDialog.tsx";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { Overlay, OverlayTitle } from "../../app/ui/Overlay.tsx";
import { SearchField } from "../../app/ui/SearchField.tsx";
import { useSteadyOrder } from "../../app/ui/useSteadyOrder.ts";
import { learnUploadLimit } from "../../media/attachments/uploadLimit.ts";
import { type ChatListRoom, colorSeedOf } from "../../model/rooms/chatListRoom.ts";
import { useRoomsStore } from "../../model/rooms/roomsStore.ts";
import { takesMessages } from "../../model/rooms/takesMessages.ts";
import { translate } from "../../text/translate.ts";
import { ShareConfirmation } from "./ShareConfirmation.tsx";
import { type SharedContent, useShareStore } from "./shareStore.ts";
import { ShareSummary } from "./ShareSummary.tsx";

const { clear } = useShareStore.getState();

interface Choices {
  /**
   * The share these choices belong to, compared by identity.
   */
  shared: SharedContent;
  search: string;
  /** Goes along, whichever chat is chosen. */
  note: string;
  /**
   * While set, the confirmation is open; cancelling unsets it and leaves search and note alone.
   */
  target?: ChatListRoom;
}

/** The chats that a share can go to. */
export function SharePicker({ shared }: { shared: SharedContent }) {
  const rooms = Object.values(useRoomsStore((state) => state.rooms));
  // Tells an empty list that is still loading from one where nothing matches.
  const listed = useRoomsStore((state) => state.built);
  // When the prop brings another share, the old choices are passed over in that very render, with
  // no effect to reset them.
  const [made, setMade] = useState<Choices>({ shared, search: "", note: "" });
  // Another share begins anew.
  const { search, note, target } = made.shared === shared ? made : { search: "", note: "" };
  // The fields come last so that they win, even when undefined: change({ target: undefined })
  // removes the target. Writing the current share as well makes the first change after a new share
  // replace the outdated choices.
  const change = (fields: Partial<Choices>) => setMade({ shared, search, note, target, ...fields });
  const [leaving, setLeaving] = useState(false);
  // While the user chooses: the press of Send waits for nothing.
  useEffect(() => void learnUploadLimit(), []);

  // The user's own chat goes first, whatever its activity; a difference of 0 falls through to the
  // latest activity. An own chat last active at 5 thus stands before another at 9.
  const offered = rooms
    .filter(takesMessages)
    .toSorted((a, b) => Number(b.isSelf ?? false) - Number(a.isSelf ?? false) || b.lastActivity - a.lastActivity);
  // The search filters after the ordering, so typing doesn't change the list that the hook gets.
  // An empty search matches every name.
  const chats = useSteadyOrder(offered, ({ roomId }) => roomId).filter(({ name }) =>
    name.toLocaleLowerCase().includes(search.toLocaleLowerCase()),
  );

  // A note of nothing but spaces is not worth a question, and closing discards it.
  const hasNote = note.trim() !== "";
  const close = () => (hasNote ? setLeaving(true) : clear());
  return (
    <Overlay open onClose={close} title={translate("share.title")} visibleTitle className="share-sheet">
      <div className="-mr-2 flex items-center justify-between">
        <OverlayTitle>{translate("share.title")}</OverlayTitle>
        <IconButton icon={X} label={translate("share.close")} onClick={close} data-testid="button-share-close" />
      </div>
      <ShareSummary shared={shared} />
      <SearchField
        value={search}
        onChange={(search) => change({ search })}
        placeholder={translate("share.search")}
        aria-label={translate("share.searchLabel")}
      />
      <div className="chats">
        {chats.map((chat) => (
          <button
            key={chat.roomId}
            type="button"
            onClick={() => change({ target: chat })}
            data-testid={`share-to-${chat.roomId}`}
          >
            <Avatar src={chat.avatarUrl} alt="" size={36} fallbackText={chat.name} colorSeed={colorSeedOf(chat)} />
            <span className="cut">{chat.name}</span>
          </button>
        ))}
        {chats.length === 0 && <p>{translate(listed ? "share.noMatches" : "share.loading")}</p>}
      </div>
      {target && (
        <ShareConfirmation
          shared={shared}
          target={target}
          note={note}
          onNote={(note) => change({ note })}
          onCancel={() => change({ target: undefined })}
        />
      )}
      <DiscardDialog open={leaving && hasNote} what="share" onKeep={() => setLeaving(false)} onDiscard={clear} />
    </Overlay>
  );
}
