import { Flag } from "lucide-react";
import { useLocation, useNavigate } from "react-router";
import { useShallow } from "zustand/react/shallow";
import { useGoalsStore } from "../../agents/goals/goalsStore.ts";
import { recordsOf } from "../../agents/threads/recordsByRoom.ts";
import { translate } from "../../text/translate.ts";
import type { ChatFolder } from "./chatFolders.ts";
import { folderPath } from "./folderPath.ts";

/** Above the chats of a folder: the way to all their goals. */
export function FolderGoalsRow({ folder: { id, name, rooms } }: { folder: ChatFolder }) {
  const [count, working, areKnown] = useGoalsStore(
    useShallow(({ byRoom, known }) => {
      const goals = rooms.flatMap((roomId) => [...recordsOf(byRoom, roomId).values()]);
      const atWork = goals.filter(({ status }) => status === "working");
      return [goals.length, atWork.length, rooms.length > 0 && rooms.every((roomId) => known.has(roomId))] as const;
    }),
  );
  const navigate = useNavigate();
  const path = folderPath(id);
  const isOpen = useLocation().pathname === path;
  const counted =
    working > 0
      ? translate("chats.folders.goalsWorking", { count, working })
      : translate("chats.folders.goals", { count });
  return (
    <button
      type="button"
      className="chat-row"
      aria-current={isOpen ? "page" : undefined}
      onClick={() => void navigate(path)}
      data-testid="folder-goals-row"
    >
      <span className="goals-mark">
        <Flag className="icon" aria-hidden />
      </span>
      <span className="lines">
        <span className="first">
          <span className="name cut">{translate("chats.folders.goalsTitle", { name })}</span>
        </span>
        <span className="second">
          <span className="cut">{areKnown && count > 0 ? counted : translate("chats.folders.goalsHint")}</span>
        </span>
      </span>
    </button>
  );
}
