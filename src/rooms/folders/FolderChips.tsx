/*
 * Draws the folders as a row of tabs, after one for all chats and before a button for a new
 * folder. The selection lives in the folders store: a click writes it there, and a second click on
 * the selected folder goes back to all chats. Making and managing folders is left to the parent
 * through the two callbacks, the latter reached by a long press.
 */
import { Plus } from "lucide-react";
import type { WheelEvent } from "react";
import { useLongPress } from "../../app/ui/useLongPress.ts";
import { useRoomsStore } from "../../model/rooms/roomsStore.ts";
import { translate } from "../../text/translate.ts";
import { sumUnreadCounts } from "../list/sumUnreadCounts.ts";
import type { ChatFolder } from "./chatFolders.ts";
import { useFoldersStore } from "./foldersStore.ts";

interface FolderChipsProps {
  onNew(): void;
  onManage(folder: ChatFolder): void;
}

/** The user's folders above the chat list; nothing until there is one. */
export function FolderChips({ onNew, onManage }: FolderChipsProps) {
  const { folders, selected, select } = useFoldersStore();
  // The press carries just the ID, and the folder is looked up when it fires: one that has left
  // the list opens nothing.
  const pressLong = useLongPress((folderId) => {
    const folder = folders.find(({ id }) => id === folderId);
    if (folder) onManage(folder);
  });
  // Hides the button for a new folder too, so the first folder has to be made elsewhere, as in
  // ChatFoldersSheet.
  if (folders.length === 0) return null;
  return (
    <div className="chips folder-chips" onWheel={scrollSideways} data-testid="folder-chips">
      <div role="tablist" aria-label={translate("chats.folders.label")}>
        <button
          type="button"
          role="tab"
          className="chip"
          aria-selected={selected === null}
          onClick={() => select(null)}
          data-testid="folder-chip-all"
        >
          {translate("chats.folders.all")}
        </button>
        {folders.map((folder) => (
          <button
            key={folder.id}
            type="button"
            role="tab"
            className="chip"
            aria-selected={selected === folder.id}
            {...pressLong(folder.id)}
            onClick={() => select(selected === folder.id ? null : folder.id)}
            data-testid="folder-chip"
            data-folder-id={folder.id}
          >
            <span className="cut">{folder.name}</span>
            <FolderCount folder={folder} />
          </button>
        ))}
      </div>
      <button
        type="button"
        className="chip square"
        aria-label={translate("chats.folders.new")}
        title={translate("chats.folders.new")}
        onClick={onNew}
        data-testid="button-new-folder"
      >
        <Plus className="icon s14" aria-hidden />
      </button>
    </div>
  );
}

/** A mouse has no other way to the chips beyond the edge. */
function scrollSideways({ currentTarget, deltaX, deltaY }: WheelEvent): void {
  // A wheel event with a sideways part is left to the browser. A purely vertical one is turned: a
  // deltaY of 100 scrolls the row 100 pixels to the right.
  if (deltaX === 0) currentTarget.scrollBy({ left: deltaY });
}

function FolderCount({ folder }: { folder: ChatFolder }) {
  // Folders may list rooms that the store doesn't have; the empty array makes flatMap skip them.
  const count = useRoomsStore(({ rooms }) => sumUnreadCounts(folder.rooms.flatMap((roomId) => rooms[roomId] ?? [])));
  // Nothing is drawn for zero. With 120 unread the chip reads "99+", while its label still gets
  // 120.
  if (!count) return null;
  return (
    <span
      className="count"
      role="img"
      aria-label={translate("chats.folders.unread", { count })}
      data-testid="folder-chip-count"
    >
      {count > 99 ? "99+" : count}
    </span>
  );
}
