import { Navigate, useLocation, useParams } from "react-router";
import { roomIdOfPath } from "../../app/links/chatPath.ts";
import { laterView } from "../../app/ui/laterView.tsx";
import { ChatsEmptyPane } from "./ChatsEmptyPane.tsx";

export const LaterChat = laterView(async () => (await import("./ChatWithSidePane.tsx")).ChatWithSidePane);

/** What stands beside the chat list, or on a phone in its place. */
export function ChatsPage() {
  const roomId = roomIdOfPath(useLocation().pathname);
  const namesSomething = Boolean(useParams()["*"]);
  if (roomId) return <LaterChat roomId={roomId} />;
  return namesSomething ? <Navigate to="/chats" replace /> : <ChatsEmptyPane />;
}
