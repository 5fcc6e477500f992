import { useState } from "react";
import type { ChatFolder } from "./chatFolders.ts";
import { FolderChips } from "./FolderChips.tsx";
import { FolderSheet } from "./FolderSheet.tsx";
import { useFoldersStore } from "./foldersStore.ts";

/** The chips of the folders, with the sheet that makes, renames and deletes one. */
export function FolderBar() {
  const select = useFoldersStore((state) => state.select);
  const [sheet, setSheet] = useState<{ folder?: ChatFolder }>();
  return (
    <>
      <FolderChips onNew={() => setSheet({})} onManage={(folder) => setSheet({ folder })} />
      {sheet && <FolderSheet folder={sheet.folder} onClose={() => setSheet(undefined)} onCreated={select} />}
    </>
  );
}
