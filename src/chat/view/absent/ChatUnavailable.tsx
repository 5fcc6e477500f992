/*
 * Fills the place of a chat that can't be shown with the reason and a way back to the list. The
 * reason picks the title and the body from one table, and whether the user was in the room decides
 * the icon, the name used when none is given, and the test IDs.
 */
import { LogOut, MessageCircleQuestionMark } from "lucide-react";
import { useNavigate } from "react-router";
import { BackToChats } from "../../../app/ui/BackToChats.tsx";
import { EmptyState } from "../../../app/ui/EmptyState.tsx";
import { HeaderBar } from "../../../app/ui/HeaderBar.tsx";
import { translate } from "../../../text/translate.ts";
import type { RoomExitReason } from "./useRoomExitReason.ts";

/**
 * Indexed by the reason without a fallback, so a new RoomExitReason needs an entry here. "left"
 * and "gone" share their title and differ in the body.
 */
const TEXTS = {
  removed: { title: "chats.view.removedTitle", body: "chats.view.removedBody" },
  left: { title: "chats.view.goneTitle", body: "chats.view.leftBody" },
  gone: { title: "chats.view.goneTitle", body: "chats.view.goneBody" },
  notFound: { title: "chats.view.notFoundTitle", body: "chats.view.notFoundBody" },
} as const;

interface ChatUnavailableProps {
  reason: RoomExitReason | "notFound";
  name?: string;
}

/** In place of a chat that the user has left, was removed from, or never was in. */
export function ChatUnavailable({ reason, name }: ChatUnavailableProps) {
  const navigate = useNavigate();
  // Only "notFound" comes without a room: "gone" gets the icon for leaving, "notFound" the
  // question mark.
  const wasIn = reason !== "notFound";
  return (
    <section className="chat" data-testid={wasIn ? "room-exit" : undefined}>
      <HeaderBar>
        <BackToChats />
        <h2 className="chat-name cut pr-3">
          {name || translate(wasIn ? "chats.view.conversation" : "chats.roomSettings.chat")}
        </h2>
      </HeaderBar>
      <EmptyState
        icon={wasIn ? LogOut : MessageCircleQuestionMark}
        title={translate(TEXTS[reason].title)}
        description={translate(TEXTS[reason].body)}
        action={{
          label: translate("chats.backToChats"),
          onClick: () => void navigate("/chats"),
          testId: wasIn ? "button-room-exit-back" : undefined,
        }}
      />
    </section>
  );
}
