import { useEffect } from "react";
import { useReturnToWriting } from "../../media/composer/lastUsed.ts";
import { LazyFileViewer } from "../../media/viewer/LazyFileViewer.tsx";
import { useFileViewerStore, type ViewerFile } from "../../model/files/fileViewerStore.ts";
import { useGoalsStore } from "../../model/goals/goalsStore.ts";
import { SidePane } from "./SidePane.tsx";
import { uncoverChat } from "./sidePaneStore.ts";

interface SideContentProps {
  roomId: string;
  paneOpen: boolean;
  file: ViewerFile | null;
  /** It stands beside the chat, and so can be made wider. */
  beside: boolean;
}

/** The side pane, and over it the file that is being looked at. */
export function SideContent({ roomId, paneOpen, file, beside }: SideContentProps) {
  const { wide, setWide, close } = useFileViewerStore();
  const goalAsked = useGoalsStore(({ opening }) => opening?.roomId === roomId);
  // The goal shows in the chat, which has to come out from under the pane.
  useEffect(() => {
    if (goalAsked && !beside) uncoverChat();
  }, [goalAsked, beside]);
  useReturnToWriting(roomId, true);
  return (
    <div className="relative h-full">
      {paneOpen && (
        <div className={file ? "invisible h-full" : "h-full"} inert={file !== null}>
          <SidePane roomId={roomId} />
        </div>
      )}
      {file && (
        <LazyFileViewer
          file={file}
          onClose={close}
          wide={wide}
          onToggleWide={beside ? () => setWide(!wide) : undefined}
        />
      )}
    </div>
  );
}
