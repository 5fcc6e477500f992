import { useLayoutEffect, useMemo, useRef, useState } from "react";
import { createPortal, flushSync } from "react-dom";
import { useTextLinkClick } from "../../app/links/useTextLinkClick.ts";
import type { Beginning } from "../../app/markup/boundedHtml.ts";
import { breakEndlessWords } from "../../app/markup/breakEndlessWords.ts";
import { colourCodeBlocks, copyCodeOnClick } from "../../app/markup/code/codeBlocks.ts";
import { classNames } from "../../app/ui/classNames.ts";
import { announceFoldChange } from "../../app/ui/foldChange.ts";
import { MessageIdChip } from "../chips/MessageIdChip.tsx";
import { dressBlocks, insertIdChipSlots, linkAddressesInHtml, linkMentionsInHtml } from "./decorateHtml.ts";
import { LongMessageFold } from "./LongMessageFold.tsx";
import type { TextBodyProps } from "./textBodyProps.ts";

const NO_SLOTS: HTMLElement[] = [];

/** Markup that is safe to show. Keep it the same object. */
export interface BodyMarkup {
  whole: () => string;
  /** More than fits into a fold. */
  beginning: () => Beginning;
}

interface FormattedBodyProps extends TextBodyProps {
  formatted: BodyMarkup;
}

export function FormattedBody(props: FormattedBodyProps) {
  const { formatted, members, references, roomId, inThread, large } = props;
  const body = useRef<HTMLDivElement>(null);
  const [slots, setSlots] = useState(NO_SLOTS);
  const routeLinkClick = useTextLinkClick();
  const [whole, setWhole] = useState(false);
  const { html, goesOn } = useMemo(
    () => (whole ? { html: formatted.whole(), goesOn: false } : formatted.beginning()),
    [whole, formatted],
  );
  const markup = useMemo(() => {
    const linked = linkMentionsInHtml(linkAddressesInHtml(breakEndlessWords(html)), members);
    return dressBlocks(insertIdChipSlots(linked, references));
  }, [html, members, references]);
  // React sets the inside anew for every new object, and that would take the colours and the chips along.
  const inside = useMemo(() => ({ __html: markup }), [markup]);

  useLayoutEffect(() => {
    if (!body.current) return;
    colourCodeBlocks(body.current);
    const hasSlots = inside.__html.includes("data-id-chip");
    setSlots(hasSlots ? [...body.current.querySelectorAll<HTMLElement>("[data-id-chip]")] : NO_SLOTS);
  }, [inside]);

  /** The last block of a beginning may be cut as well, and is copied once all of the text is there. */
  function wholeBlockOf(target: EventTarget): EventTarget {
    const place = copyButtonsIn(body.current).findIndex((button) => button === target);
    if (!goesOn || place < 0) return target;
    flushSync(() => setWhole(true));
    return copyButtonsIn(body.current)[place] ?? target;
  }

  return (
    <LongMessageFold contentKey={markup} goesOn={goesOn} onOpen={() => setWhole(true)}>
      <div
        ref={body}
        className={classNames("message-body prose message-with-mentions", large && "large")}
        dir="auto"
        data-testid="message-body"
        dangerouslySetInnerHTML={inside}
        onClick={(click) => {
          routeLinkClick(click);
          announceDetails(click.target);
          void copyCodeOnClick(wholeBlockOf(click.target));
        }}
      />
      {slots.map((slot, place) => {
        const reference = references.find(({ id }) => id === slot.dataset.idChip);
        const chip = reference && <MessageIdChip mention={reference} roomId={roomId} inThread={inThread} />;
        return createPortal(chip, slot, `${slot.dataset.idChip} ${place}`);
      })}
    </LongMessageFold>
  );
}

const copyButtonsIn = (body: HTMLElement | null) => [...(body?.querySelectorAll(".copy-button") ?? [])];

/** What opens under its heading must not push the heading out of sight. */
function announceDetails(target: EventTarget): void {
  const heading = target instanceof Element ? target.closest("summary") : null;
  if (heading) announceFoldChange(heading, 0);
}
