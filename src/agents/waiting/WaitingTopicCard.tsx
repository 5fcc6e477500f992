/*
 * Presents one topic that needs the user, with its status, chat, time, title and note. Nothing is
 * changed from here: the only action is to navigate to the chat, where the topic can be opened.
 */
import { useNavigate } from "react-router";
import { getRoomMemberName } from "../../app/client/memberNames.ts";
import { chatPath } from "../../app/links/chatPath.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { formatRowTime } from "../../app/values/formatRowTime.ts";
import { useFromMembers } from "../../model/people/roomMembers.ts";
import type { TopicInRoom } from "../../model/topics/topicsStore.ts";
import { translate } from "../../text/translate.ts";
import { TopicStatusChip } from "../topics/TopicStatusChip.tsx";
import { useChatName } from "./useChatName.ts";

/** A topic that needs the user, and the way to it. */
export function WaitingTopicCard({ item: { roomId, topic } }: { item: TopicInRoom }) {
  const me = useSessionStore((state) => state.userId);
  const chatName = useChatName(roomId);
  // Stands before the note, or alone in its place when the topic has none.
  const name = useFromMembers(() => getRoomMemberName(roomId, topic.by));
  const navigate = useNavigate();
  // The path gets only the room. The topic's root travels in the router's location state, so the
  // address itself doesn't tell which topic to open, and the chat's side has to read openTopic
  // from that state.
  const openTopic = () => void navigate(chatPath(roomId), { state: { openTopic: topic.rootId } });
  return (
    <article className="request waiting-topic" data-testid="waiting-topic" data-root-id={topic.rootId}>
      <header className="head">
        <TopicStatusChip topic={topic} me={me} nameOf={(userId) => getRoomMemberName(roomId, userId)} />
        <span className="cut">{translate("chats.waiting.topicIn", { name: chatName })}</span>
        <time>{formatRowTime(topic.at)}</time>
      </header>
      <div className="inside">
        <p className="ask">{topic.title}</p>
        <p className="note">{topic.note ? translate("chats.nameAndText", { name, text: topic.note }) : name}</p>
        <div className="answers">
          <ActionButton onClick={openTopic} data-testid="button-open-topic">
            {translate("chats.waiting.openTopic")}
          </ActionButton>
        </div>
      </div>
    </article>
  );
}
