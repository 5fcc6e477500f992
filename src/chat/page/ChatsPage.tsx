/*
 * Chooses by the URL path alone what to show: the waiting page, a folder's goals, a chat or the
 * empty pane. The first three load through their own dynamic imports when they are needed, and the
 * checks run from the exact route to the fallback.
 */
import { Navigate, useLocation, useParams } from "react-router";
import { roomIdOfPath } from "../../app/links/chatPath.ts";
import { laterView } from "../../app/ui/laterView.tsx";
import { WAITING_ROUTE } from "../../model/cards/waitingRoute.ts";
import { folderIdOfPath } from "../../rooms/folders/folderPath.ts";
import { ChatsEmptyPane } from "./ChatsEmptyPane.tsx";

export const LaterChat = laterView(async () => (await import("./ChatWithSidePane.tsx")).ChatWithSidePane);

const WaitingPage = laterView(
  async () => (await import("../../agents/waiting/WaitingForYouPage.tsx")).WaitingForYouPage,
);

const FolderGoals = laterView(async () => (await import("../../agents/goals/FolderGoalsPage.tsx")).FolderGoalsPage);

/** What stands beside the chat list, or on a phone in its place. */
export function ChatsPage() {
  const { pathname } = useLocation();
  const roomId = roomIdOfPath(pathname);
  const folderId = folderIdOfPath(pathname);
  const namesSomething = Boolean(useParams()["*"]);
  if (pathname === WAITING_ROUTE) return <WaitingPage />;
  // The key makes React build the page anew for each folder, so no component state carries over
  // between folders.
  if (folderId) return <FolderGoals key={folderId} folderId={folderId} />;
  if (roomId) return <LaterChat roomId={roomId} />;
  // A path that no check recognised is replaced in the history, so Back doesn't return to it.
  return namesSomething ? <Navigate to="/chats" replace /> : <ChatsEmptyPane />;
}
