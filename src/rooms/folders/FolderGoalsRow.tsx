/*
 * Draws a row that leads to the goals of a folder, with a line below the title that counts them.
 * The counts are gathered from the goals store over the folder's rooms, and a hint takes their
 * place while they are incomplete or zero.
 */
import { Flag } from "lucide-react";
import { useShallow } from "zustand/react/shallow";
import { useGoalsStore } from "../../model/goals/goalsStore.ts";
import { recordsOf } from "../../model/threads/recordsByRoom.ts";
import { translate } from "../../text/translate.ts";
import { PageRow } from "../list/rows/PageRow.tsx";
import type { ChatFolder } from "./chatFolders.ts";
import { folderPath } from "./folderPath.ts";

/** Above the chats of a folder: the way to all their goals. */
export function FolderGoalsRow({ folder: { id, name, rooms } }: { folder: ChatFolder }) {
  // The selector builds a new array at each run; useShallow compares its items, so that only a
  // changed number or flag renders again.
  const [count, working, areKnown] = useGoalsStore(
    useShallow(({ byRoom, known }) => {
      const goals = rooms.flatMap((roomId) => [...recordsOf(byRoom, roomId).values()]);
      const atWork = goals.filter(({ status }) => status === "working");
      // With two of three rooms known the sum could be too low, so the hint shows. The length
      // check is needed because every is true for an empty list.
      return [goals.length, atWork.length, rooms.length > 0 && rooms.every((roomId) => known.has(roomId))] as const;
    }),
  );
  const counted =
    working > 0
      ? translate("chats.folders.goalsWorking", { count, working })
      : translate("chats.folders.goals", { count });
  return (
    <PageRow
      path={folderPath(id)}
      mark={
        <span className="goals-mark">
          <Flag className="icon" aria-hidden />
        </span>
      }
      title={translate("chats.folders.goalsTitle", { name })}
      testId="folder-goals"
    >
      {areKnown && count > 0 ? counted : translate("chats.folders.goalsHint")}
    </PageRow>
  );
}
