/*
 * Offers the rooms as toggle buttons under a search field. The parent owns what is selected,
 * forwarded and disabled; only the search text and the list of rooms live here. Each render
 * filters that list, and a click merely reports the room ID through onToggle, so a check mark
 * changes once the parent passes new props.
 */
import { Check, Search } from "lucide-react";
import { type ReactNode, useState } from "react";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { colorSeedOf } from "../../model/rooms/chatListRoom.ts";
import { useRoomsStore } from "../../model/rooms/roomsStore.ts";
import { takesMessages } from "../../model/rooms/takesMessages.ts";
import { translate } from "../../text/translate.ts";

interface ForwardDestinationsProps {
  /**
   * Room IDs. A selected room that the search hides stays selected, since the search narrows only
   * what is drawn.
   */
  selected: readonly string[];
  /**
   * Rooms that have their copy already. They keep the check mark, but their button is disabled, so
   * they can't be picked again.
   */
  forwarded: readonly string[];
  disabled: boolean;
  onToggle: (roomId: string) => void;
  /** Stands between the search and the chats. */
  children: ReactNode;
}

/** The chats to pick from. */
export function ForwardDestinations({ selected, forwarded, disabled, onToggle, children }: ForwardDestinationsProps) {
  const [query, setQuery] = useState("");
  // In the order of the opening: a chat that gets a message must not move away under the pointer.
  const [rooms] = useState(() => useRoomsStore.getState().getRooms());
  // The list is fixed, but takesMessages is asked anew at each render. An empty query matches
  // every name, and "tea" finds "Team" as well as "Steady".
  const candidates = rooms.filter(
    (room) => takesMessages(room) && room.name.toLocaleLowerCase().includes(query.toLocaleLowerCase()),
  );

  return (
    <>
      <label className="search">
        <Search className="icon s16" aria-hidden />
        <input
          type="search"
          value={query}
          onChange={(change) => setQuery(change.target.value)}
          placeholder={translate("chats.forward.search")}
          aria-label={translate("chats.forward.searchLabel")}
          autoCapitalize="none"
          autoCorrect="off"
          autoFocus
        />
      </label>
      {children}
      <div className="destinations">
        {candidates.map(({ roomId, name, avatarUrl, partnerId }) => (
          <button
            key={roomId}
            type="button"
            aria-pressed={selected.includes(roomId)}
            disabled={disabled || forwarded.includes(roomId)}
            onClick={() => onToggle(roomId)}
          >
            <Avatar
              src={avatarUrl}
              alt=""
              size={36}
              fallbackText={name}
              colorSeed={colorSeedOf({ roomId, partnerId })}
            />
            <span className="cut">{name}</span>
            <span className="mark">
              {(selected.includes(roomId) || forwarded.includes(roomId)) && <Check className="icon s14" aria-hidden />}
            </span>
          </button>
        ))}
        {candidates.length === 0 && <p>{translate("chats.forward.noMatches")}</p>}
      </div>
    </>
  );
}
