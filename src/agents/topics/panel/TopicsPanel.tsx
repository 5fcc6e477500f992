/*
 * Shows a room's topics in sections, the active ones first and the done ones folded away at the
 * end. Each topic is put in its section from the user's point of view, and the sections, the
 * header's count and the fold all come from that one division. A note above the list tells when it
 * may not be complete, is still being read or is empty. Rows and the sheet for a new topic hand
 * their result to the same callback.
 */
import { ChevronDown, ChevronRight, ListTodo, Plus, X } from "lucide-react";
import { useState } from "react";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { classNames } from "../../../app/ui/classNames.ts";
import { IconButton } from "../../../app/ui/IconButton.tsx";
import type { TopicRecord } from "../../../model/topics/foldTopic.ts";
import { useTopicListReadingStore } from "../../../model/topics/topicsStore.ts";
import { useRoomTopics } from "../../../model/topics/useTopics.ts";
import { translate } from "../../../text/translate.ts";
import { sectionOfTopic, type TopicSection } from "../sectionOfTopic.ts";
import { NewTopicSheet } from "../sheets/NewTopicSheet.tsx";
import { TopicRow } from "./TopicRow.tsx";

interface TopicsPanelProps {
  roomId: string;
  onClose: () => void;
  /** Keep it the same function. */
  onOpenTopic: (rootId: string) => void;
}

/**
 * The order on the screen. Done topics are missing because they have a fold of their own. Another
 * active section has to be added here too: the header counts whatever isn't done, so its topics
 * would be counted but shown nowhere.
 */
const ACTIVE_SECTIONS = ["needsYou", "working", "open"] as const;

/** The topics of a chat, first those that need the user. */
export function TopicsPanel({ roomId, onClose, onOpenTopic }: TopicsPanelProps) {
  const me = useSessionStore((state) => state.userId);
  const topics = useRoomTopics(roomId);
  // Lasts as long as the panel is mounted, so the done topics are folded again when it is mounted
  // anew.
  const [showsDone, setShowsDone] = useState(false);
  // The sheet is mounted only while this is true, so each new topic starts with a fresh one.
  const [starting, setStarting] = useState(false);
  // Filtering keeps the order that the topics came in, so rows within a section need no sorting
  // here.
  const topicsIn = (section: TopicSection) => topics.filter((topic) => sectionOfTopic(topic, me) === section);
  // Hands on onOpenTopic as it is. An arrow function around it would be new on each render, and
  // the memo of TopicRow would no longer spare any row.
  const drawRow = (topic: TopicRecord) => (
    <TopicRow key={topic.rootId} roomId={roomId} topic={topic} me={me} onOpen={onOpenTopic} />
  );
  // Needed for the header as well as the fold: of seven topics with two done, the header tells of
  // five active.
  const done = topicsIn("done");
  const DoneArrow = showsDone ? ChevronDown : ChevronRight;

  return (
    <section className="side threads" aria-label={translate("chats.topics.title")}>
      <header className="head">
        <div className="bar">
          <h2>{translate("chats.topics.title")}</h2>
          <span className="active-topics cut">
            {translate("chats.topics.active", { count: topics.length - done.length })}
          </span>
          <IconButton
            icon={X}
            className="push"
            label={translate("chats.topics.close")}
            onClick={onClose}
            data-testid="button-topics-close"
          />
        </div>
      </header>
      <div className="topic-list" data-testid="topics-panel">
        <ReadingNote roomId={roomId} isEmpty={topics.length === 0} />
        {ACTIVE_SECTIONS.map((section) => {
          // An empty section has no heading either. The comparison with 0 matters, since a bare
          // length of 0 would be drawn as text.
          const listed = topicsIn(section);
          return (
            listed.length > 0 && (
              <section key={section}>
                <h3 className={classNames("caption", section === "needsYou" && "text-warning")}>
                  {translate(`chats.topics.${section}`)} {listed.length}
                </h3>
                {listed.map(drawRow)}
              </section>
            )
          );
        })}
        {done.length > 0 && (
          <section>
            <button
              type="button"
              className="caption"
              aria-expanded={showsDone}
              onClick={() => setShowsDone(!showsDone)}
              data-testid="button-show-done"
            >
              <DoneArrow className="icon s14" aria-hidden />
              {translate("chats.topics.doneCount", { count: done.length })}
            </button>
            {showsDone && done.map(drawRow)}
          </section>
        )}
      </div>
      <button
        type="button"
        className="float new-topic"
        onClick={() => setStarting(true)}
        data-testid="button-new-topic"
      >
        <Plus className="icon s16" aria-hidden />
        {translate("chats.topics.new")}
      </button>
      {starting && <NewTopicSheet roomId={roomId} onClose={() => setStarting(false)} onStarted={onOpenTopic} />}
    </section>
  );
}

/** Whether the list is all there is. */
function ReadingNote({ roomId, isEmpty }: { roomId: string; isEmpty: boolean }) {
  // Undefined for a room without an entry, which counts as read: if there are no topics, the empty
  // picture is shown. "unsure" is tested first because its hint belongs above a filled list too.
  const reading = useTopicListReadingStore((state) => state.byRoom.get(roomId));
  if (reading === "unsure") {
    return (
      <p className="hint" data-testid="topics-unsure">
        {translate("chats.topics.unsure")}
      </p>
    );
  }
  // Topics that are there already are shown without a loading note, even while the reading goes
  // on.
  if (!isEmpty) return null;
  return reading === "reading" ? (
    <p className="hint" role="status" data-testid="topics-loading">
      {translate("chats.topics.loading")}
    </p>
  ) : (
    <div className="empty">
      <span className="circle">
        <ListTodo className="icon s24" aria-hidden />
      </span>
      <p>{translate("chats.topics.empty")}</p>
    </div>
  );
}
