/*
 * Picks how a message is drawn: a waiting notice for a row with a decryption error, media with any
 * words that belong to it, or text alone. The text path first takes off a topic's title, then
 * derives members, references and markup from what is left, so that all of them agree on the same
 * text. It ends in a formatted or a plain body, and only the plain one can carry a link preview.
 */
import { useMemo } from "react";
import { withoutTopicTitle, withoutTopicTitleHtml } from "../../agents/topics/card/withoutTopicTitle.ts";
import { boundedBeginning, boundedHtml } from "../../app/markup/boundedHtml.ts";
import { renderMarkdownBeginning, renderMarkdownHtml } from "../../app/markup/renderMarkdownHtml.ts";
import { findUrls } from "../../app/markup/urls.ts";
import { MediaBody } from "../../media/bodies/MediaBody.tsx";
import type { ResolvedEdit } from "../../model/messages/content/resolveEditedContent.ts";
import { useShownText } from "../../model/messages/content/shownText.ts";
import { wordsWithFile } from "../../model/messages/content/wordsWithFile.ts";
import { mentionsOfPlainHtml } from "../../model/messages/mentions/htmlMentions.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { useMentionMembers } from "../../model/people/roomMembers.ts";
import { LinkPreviewCard } from "../linkPreviews/LinkPreviewCard.tsx";
import { useLinkPreview } from "../linkPreviews/useLinkPreview.ts";
import { findEventRefs } from "../text/eventRefs.ts";
import { isEmojiOnly } from "../text/isEmojiOnly.ts";
import { FormattedBody } from "./FormattedBody.tsx";
import { shownMediaKind } from "./shownMediaKind.ts";
import { PlainBody } from "./PlainBody.tsx";
import { WaitingMessage } from "./WaitingMessage.tsx";

interface MessageBodyProps {
  row: TimelineEvent;
  shown: ResolvedEdit;
  inThread: boolean;
  /** It starts a topic, whose card shows the title. */
  isTopic?: boolean;
}

export function MessageBody({ row, shown, inThread, isTopic = false }: MessageBodyProps) {
  if (row.decryptionError) return <WaitingMessage eventId={row.eventId} roomId={row.roomId} />;
  if (!shownMediaKind(row)) return <TextBody row={row} shown={shown} inThread={inThread} isTopic={isTopic} />;
  // An edit replaces only the body. The other fields, such as those that locate the file, still
  // come from the row.
  const content = shown.isEdited ? { ...row.content, body: shown.body } : row.content;
  return (
    <>
      <MediaBody content={content} message={row} />
      {wordsWithFile(row.content, shown.body) && (
        <div className="with-file">
          <TextBody row={row} shown={shown} inThread={inThread} />
        </div>
      )}
    </>
  );
}

/** Markdown when an agent wrote it; else HTML where that says more than the text; else plain text. */
function TextBody({ row, shown, inThread, isTopic }: MessageBodyProps) {
  const { roomId, eventId } = row;
  const { text: whole, html: wholeHtml, isMarkdown } = useShownText(row, shown);
  const text = isTopic ? withoutTopicTitle(whole, row.content) : whole;
  const html = isTopic && wholeHtml ? withoutTopicTitleHtml(wholeHtml, row.content) : wholeHtml;
  const members = useMentionMembers(roomId, text);
  // A topic gets no id chips. The memo keeps the array the same object, as the bodies use it as a
  // dependency of their own memos.
  const references = useMemo(() => (isTopic ? [] : findEventRefs(text, eventId)), [isTopic, text, eventId]);
  // FormattedBody derives its HTML from this object's identity, so a new one on each render would
  // convert the text each time. Both conversions are functions because the whole is needed only
  // once the fold is opened.
  const { formatted, mentions } = useMemo(() => {
    if (isMarkdown) {
      return { formatted: { whole: () => renderMarkdownHtml(text), beginning: () => renderMarkdownBeginning(text) } };
    }
    // An empty list is truthy, so a message without HTML goes the plain way with no marked
    // mentions. Only a missing result from mentionsOfPlainHtml leads on to the formatted way.
    const plain = html === undefined ? [] : mentionsOfPlainHtml(html, text);
    if (plain) return { mentions: plain };
    const source = html ?? "";
    return { formatted: { whole: () => boundedHtml(source, text), beginning: () => boundedBeginning(source, text) } };
  }, [html, text, isMarkdown]);

  // A topic may have nothing left once its title is gone. This return has to stay below the hooks,
  // which must run in the same order on every render.
  if (isTopic && !text) return null;
  const large = !isMarkdown && isEmojiOnly(text);
  const common = { members, references, roomId, inThread, large };
  if (formatted) return <FormattedBody formatted={formatted} {...common} />;

  // A reply without a link of its own shows that of its quote, where the message is nothing but text.
  const quoting = isTopic || html !== undefined ? "" : shown.body;
  const [link] = row.content.msgtype === "m.text" ? [text, quoting].flatMap(findUrls) : [];
  return (
    <>
      <PlainBody text={text} mentions={mentions} {...common} />
      {link && <LinkCard url={link.url} row={row} />}
    </>
  );
}

/**
 * A component of its own, because the hook can't be called conditionally in TextBody, where there
 * may be no link.
 */
function LinkCard({ url, row }: { url: string; row: TimelineEvent }) {
  const preview = useLinkPreview(url, row.timestamp, row.roomId, row.eventId);
  return preview && <LinkPreviewCard preview={preview} />;
}
