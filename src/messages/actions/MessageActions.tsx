import { type ComponentType, useEffect, useRef, useState } from "react";
import { withoutTopicTitle } from "../../agents/topics/card/withoutTopicTitle.ts";
import { Overlay } from "../../app/ui/Overlay.tsx";
import { loadWanted } from "../../app/waiting/loadWanted.ts";
import { otherWordsOf, shownTextOf } from "../../model/messages/content/shownText.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import type { TextKey } from "../../text/catalogue.ts";
import { translate } from "../../text/translate.ts";
import { shownMediaKind } from "../body/shownMediaKind.ts";
import { DeleteQuestion } from "./DeleteQuestion.tsx";
import { LiftedMessageView } from "./LiftedMessageView.tsx";
import { furtherEntries, type MessageFacts, replyEntries } from "./menuEntries.ts";
import { MessageMenu } from "./MessageMenu.tsx";
import { isUnsent } from "./offeredActions.ts";
import type { ToolbarFit } from "./placement.ts";

export interface MenuRequest {
  surface: HTMLElement;
  /** "more" leaves out what the full toolbar shows itself. */
  mode: "all" | "more";
  /** The toolbar's button, when it was that which opened the menu. The toolbar stays as it is meanwhile. */
  anchor?: HTMLElement;
  fit?: ToolbarFit;
}

interface MessageActionsProps {
  request: MenuRequest;
  facts: MessageFacts;
  phone: boolean;
  rowClasses: string;
  /** With whether an entry was chosen. */
  onDone: (chosen: boolean) => void;
}

/** The menu of a message, and what follows from it: the question before deleting, the choice of chats to forward to. */
export function MessageActions({ request, facts, phone, rowClasses, onDone }: MessageActionsProps) {
  const { row, own, handlers } = facts;
  const [pickerOpen, setPickerOpen] = useState(false);
  const [error, setError] = useState("");
  const [sequel, setSequel] = useState<
    "delete" | { Sheet: ComponentType<{ event: TimelineEvent; onClose: () => void }> }
  >();
  const chosen = useRef(false);
  // Asked once the menu has gone, when what follows it may have the focus already.
  useEffect(() => {
    if (sequel) chosen.current = true;
  }, [sequel]);
  const close = () => onDone(false);

  function finish(action: () => void): void {
    chosen.current = true;
    onDone(true);
    action();
  }

  /** The menu stays until the step has worked, and tells when it hasn't. */
  function attempt(step: () => Promise<void>, failure: TextKey): () => void {
    return () => void step().catch(() => setError(translate(failure)));
  }

  const copy = attempt(async () => {
    const text = otherWordsOf(row) ?? shownTextOf(row).text;
    // The card of a topic shows its title apart from the words.
    await navigator.clipboard.writeText(withoutTopicTitle(text, row.content) || text);
    close();
  }, "widgets.message.copyError");

  const forward = attempt(async () => {
    const { ForwardSheet } = await loadWanted(() => import("../forward/ForwardSheet.tsx"));
    setSequel({ Sheet: ForwardSheet });
  }, "widgets.message.forwardUnavailable");

  const saveToGoal = attempt(async () => {
    const { SaveToGoalSheet } = await loadWanted(() => import("../../agents/goals/saving/SaveToGoalSheet.tsx"));
    setSequel({ Sheet: SaveToGoalSheet });
  }, "chats.notLoaded");

  if (sequel === "delete") {
    const remove = () => finish(() => handlers.onDelete?.(row.eventId));
    return <DeleteQuestion unsent={isUnsent(row)} onDelete={remove} onClose={close} />;
  }
  if (sequel) return <sequel.Sheet event={row} onClose={close} />;

  const all = request.mode === "all";
  const { onReact } = handlers;
  const entries = [
    ...(all ? replyEntries(facts) : []),
    ...furtherEntries(facts, { copy, forward, saveToGoal, askToDelete: () => setSequel("delete") }),
  ];
  const menu = (
    <MessageMenu
      {...{ entries, error, phone, pickerOpen }}
      onTogglePicker={() => setPickerOpen(!pickerOpen)}
      onReact={
        all && onReact
          ? (emoji) => {
              close();
              onReact(row.eventId, emoji);
            }
          : undefined
      }
      onChoose={({ run, closesItself }) => (closesItself ? run() : finish(run))}
    />
  );
  const media = shownMediaKind(row);
  return (
    <Overlay
      open
      onClose={close}
      title={translate("widgets.message.actions")}
      variant={phone ? "lifted" : "context"}
      className={phone ? undefined : "frameless"}
      anchor={request.anchor ?? request.surface}
      whole={pickerOpen}
      shouldReturnFocus={() => !chosen.current}
    >
      {phone ? (
        <LiftedMessageView
          source={request.surface}
          shrink={media !== undefined && media !== "m.audio"}
          wide={pickerOpen}
          {...{ own, rowClasses }}
          onClose={close}
        >
          {menu}
        </LiftedMessageView>
      ) : (
        menu
      )}
    </Overlay>
  );
}
