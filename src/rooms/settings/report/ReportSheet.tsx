/*
 * A form for reporting a chat or a person: one reason out of a fixed list and, where offered, a
 * tick for blocking. It sends nothing itself but hands both answers to onReport, and shows
 * progress and failure from the promise it gets back.
 */
import { useState } from "react";
import { ChoiceCards } from "../../../app/ui/ChoiceCards.tsx";
import { FormSheet } from "../../../app/ui/FormSheet.tsx";
import { TickLabel } from "../../../app/ui/TickLabel.tsx";
import { useAttempt } from "../../../app/waiting/useAttempt.ts";
import { translate } from "../../../text/translate.ts";
import { REPORT_REASONS } from "./reports.ts";

interface ReportSheetProps {
  title: string;
  /** Whose last messages the report holds. */
  about: "chat" | "person";
  /** Offers to block the person as well. */
  blockLabel?: string;
  onClose(): void;
  /** Closes the sheet when it went well. */
  onReport(reason: string, block: boolean): Promise<void>;
}

export function ReportSheet({ title, about, blockLabel, onClose, onReport }: ReportSheetProps) {
  // Holds the code, not the words, and its type follows REPORT_REASONS. Starting on a code means
  // the form can't be sent without a reason.
  const [chosen, setChosen] = useState<(typeof REPORT_REASONS)[number]["code"]>("spam");
  // Ticked from the start when blocking is offered. Without a label there is no tick to change it,
  // so onReport gets false.
  const [block, setBlock] = useState(Boolean(blockLabel));
  const { busy, error, attempt } = useAttempt("[Report] Failed:");
  // The screen shows a translation of the code, while the report carries the fixed wording: "spam"
  // is sent as "Spam or scam". The fallback satisfies find's type, as the choices come from the
  // same list.
  const reason = REPORT_REASONS.find(({ code }) => code === chosen)?.reason ?? chosen;
  return (
    <FormSheet
      title={title}
      busy={busy}
      error={error}
      cancel={translate("safety.cancel")}
      submit={{ label: translate("safety.report") }}
      onSubmit={() => void attempt(() => onReport(reason, block), translate("safety.failed"))}
      onClose={onClose}
    >
      <ChoiceCards
        name="reason"
        label={translate("safety.reason")}
        values={REPORT_REASONS.map(({ code }) => code)}
        chosen={chosen}
        onChoose={setChosen}
        renderChoice={(code) => translate(`safety.reasons.${code}`)}
      />
      {blockLabel && <TickLabel label={blockLabel} checked={block} onChange={setBlock} />}
      <p className="type-note text-dimmed">{translate(`safety.sentAlong.${about}`)}</p>
    </FormSheet>
  );
}
