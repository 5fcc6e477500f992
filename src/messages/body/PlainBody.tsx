/*
 * Draws plain text as React nodes, with links, mentions and id chips in their places. The text is
 * cut to its beginning, split into parts, and each part is drawn by its kind. Opening the fold
 * sets a flag that swaps the beginning for the full text, and the parts are then worked out anew.
 */
import { useMemo, useState } from "react";
import { useTextLinkClick } from "../../app/links/useTextLinkClick.ts";
import { breakEndlessWords } from "../../app/markup/breakEndlessWords.ts";
import { classNames } from "../../app/ui/classNames.ts";
import { startInFold } from "../../app/values/startInFold.ts";
import type { HtmlMention } from "../../model/messages/mentions/htmlMentions.ts";
import { userPermalink } from "../../model/messages/mentions/mentions.ts";
import { MessageIdChip } from "../chips/MessageIdChip.tsx";
import { type PlainTextPart, plainTextParts } from "../text/plainTextParts.ts";
import { LongMessageFold } from "./LongMessageFold.tsx";
import type { TextBodyProps } from "./textBodyProps.ts";

interface PlainBodyProps extends TextBodyProps {
  text: string;
  /** Those that the sender marked. */
  mentions?: readonly HtmlMention[];
}

export function PlainBody({ text, mentions, members, references, roomId, inThread, large }: PlainBodyProps) {
  const [whole, setWhole] = useState(false);
  const drawn = whole ? text : startInFold(text);
  const parts = useMemo(() => {
    // A mention that ends beyond the drawn text has nothing to stand on yet. It comes back when
    // the whole text is drawn.
    const inside = mentions?.filter(({ end }) => end <= drawn.length);
    return plainTextParts(drawn, members, references, inside);
  }, [drawn, members, references, mentions]);
  const routeLinkClick = useTextLinkClick();

  function draw(part: PlainTextPart, place: number) {
    if (typeof part === "string") return breakEndlessWords(part);
    if (part.kind === "chip") return <MessageIdChip key={place} mention={part.reference} {...{ roomId, inThread }} />;
    if (part.kind === "link") return <BodyLink key={place} href={part.url} label={part.url} />;
    return (
      <span key={place} className="message-with-mentions">
        <BodyLink href={userPermalink(part.userId)} label={part.label} />
      </span>
    );
  }

  const body = (
    <div
      className={classNames("message-body plain", large && "large")}
      dir="auto"
      data-testid="message-body"
      onClick={routeLinkClick}
    >
      {parts.map(draw)}
    </div>
  );
  // Asks about the full text, not the drawn part, so the answer stays the same when the fold
  // opens. Otherwise the body could lose its wrapper, and with it the expanded state.
  if (!couldBeLong(text)) return body;
  return (
    <LongMessageFold contentKey={drawn} goesOn={drawn !== text} onOpen={() => setWhole(true)}>
      {body}
    </LongMessageFold>
  );
}

/** Most messages are too short to need measuring, even in large type on a narrow screen. */
function couldBeLong(text: string): boolean {
  // 64 characters on four lines go without a fold. A 65th character or a fifth line brings the
  // wrapper, which then measures the real height.
  return text.length > 64 || text.split("\n").length > 4;
}

/**
 * Only the label passes through breakEndlessWords. The address stays as given.
 */
function BodyLink({ href, label }: { href: string; label: string }) {
  return (
    <a href={href} target="_blank" rel="noopener noreferrer">
      {breakEndlessWords(label)}
    </a>
  );
}
