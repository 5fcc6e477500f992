/*
 * Puts a device's request for approval before the user and follows it through its stages. First
 * the user approves or declines, then both devices' codes are compared, and at the end a note
 * confirms the approval. The stage, the codes and any error live in the useIncomingApproval store;
 * the buttons call its functions and the dialog renders what comes of it. It has to stay mounted
 * while closed, because it also starts the watching for requests.
 */
import { Check, X } from "lucide-react";
import { useEffect, useState } from "react";
import { usePasswordCheckStore } from "../app/session/passwordCheck/passwordCheckStore.ts";
import { useSessionStore } from "../app/session/sessionStore.ts";
import { ActionButton } from "../app/ui/ActionButton.tsx";
import { DialogActions } from "../app/ui/DialogActions.tsx";
import { IconButton } from "../app/ui/IconButton.tsx";
import { useSheetOpenMark } from "../app/ui/overlay/openSheets.ts";
import { Overlay, OverlayTitle } from "../app/ui/Overlay.tsx";
import { useHasBeenRead } from "../app/waiting/useHasBeenRead.ts";
import { fillTextSlot, TEXT_SLOT_MARK } from "../text/textSlot.ts";
import { translate } from "../text/translate.ts";
import {
  approveDevice,
  confirmMatch,
  declineDevice,
  reportMismatch,
  useIncomingApproval,
  watchForApprovals,
} from "./approval/incomingApproval.ts";
import { SasComparison } from "./SasComparison.tsx";

/** Asks whether a device that just signed in may read the chats. Shows itself when one asks. */
export function IncomingDeviceApprovalDialog() {
  const cryptoReady = useSessionStore((state) => state.cryptoReady);
  // Selecting a boolean keeps this component from rendering on each change in the store; Request
  // reads the details.
  const asked = useIncomingApproval((state) => state.request !== null);
  // The user is typing their password into a question of their own.
  const waits = usePasswordCheckStore((state) => state.pendingRequest !== null);
  // The request isn't dropped while a password question is open. It stays in its store, so the
  // dialog opens as soon as the question is answered.
  const open = asked && !waits;
  // Watching begins once encryption is ready. What watchForApprovals returns is passed to React as
  // the cleanup, run when cryptoReady turns false or the dialog unmounts.
  useEffect(() => (cryptoReady ? watchForApprovals() : undefined), [cryptoReady]);
  useSheetOpenMark("device-approval", open);
  const comparing = useIncomingApproval((state) => state.status === "show-sas");
  const title = translate(comparing ? "widgets.approval.compareTitle" : "widgets.approval.title");
  // Closing the overlay and pressing the cross both go through declineDevice, as the decline
  // button does. There is no way to merely hide the question.
  return (
    <Overlay
      open={open}
      unasked
      onClose={() => void declineDevice()}
      title={title}
      className="md:max-w-100"
      visibleTitle
    >
      <div className="dialog" data-testid="incoming-device-approval">
        <IconButton
          icon={X}
          label={translate("widgets.approval.close")}
          className="float-right -mt-2 -mr-2"
          onClick={() => void declineDevice()}
          data-testid="button-close-device-approval"
        />
        <OverlayTitle>{title}</OverlayTitle>
        <Request comparing={comparing} />
      </div>
    </Overlay>
  );
}

/**
 * The body of the dialog. While comparing it offers match or mismatch, before that approve or
 * decline, and after approval no buttons at all. An error can appear alongside any of these.
 */
function Request({ comparing }: { comparing: boolean }) {
  const { status, sas, error, started, deviceLabel } = useIncomingApproval();
  const who = deviceLabel ?? translate("widgets.approval.newDevice");
  // The translation gets a mark in place of the device's name, and the text is then split there.
  // That way the name can be set in bold wherever a language puts it.
  const text = translate(comparing ? "widgets.approval.compare" : "widgets.approval.body", { who: TEXT_SLOT_MARK });
  const [before, device, after] = fillTextSlot(text, <b className="text-text">{who}</b>);
  return (
    <>
      <p className="words" data-testid="incoming-approval-device">
        {before}
        {device}
        {after}
      </p>
      {comparing && sas && (
        <div className="mt-4">
          <SasComparison sas={sas} />
        </div>
      )}
      {status === "approved" && (
        <p role="status" className="mt-4 flex items-center gap-2 text-success">
          <Check className="icon s16" aria-hidden />
          {translate("widgets.approval.approved", { who })}
        </p>
      )}
      {error && (
        <p role="alert" className="mt-4 text-danger">
          {error}
        </p>
      )}
      {comparing && <ComparisonActions />}
      {!comparing && status !== "approved" && <AnswerActions status={status} started={started} />}
    </>
  );
}

/** They come up where "Approve" stood, when the other device wants it: a press meant for that one confirms nothing. */
function ComparisonActions() {
  // Never set back here. The component unmounts when the comparison ends, so the next one starts
  // unconfirmed.
  const [confirmed, setConfirmed] = useState(false);
  const hasBeenRead = useHasBeenRead();

  function confirm(): void {
    // The button is only aria-disabled, which announces the state but doesn't stop a press, so the
    // press has to be refused here.
    if (!hasBeenRead) return;
    // Set before the call so that the button shows it is busy right away, without waiting for the
    // store to move on.
    setConfirmed(true);
    void confirmMatch();
  }

  return (
    <DialogActions>
      <ActionButton onClick={reportMismatch} data-testid="button-device-approval-mismatch">
        {translate("widgets.approval.mismatch")}
      </ActionButton>
      <ActionButton
        tone="primary"
        busy={confirmed}
        aria-disabled={!hasBeenRead}
        onClick={confirm}
        data-testid="button-device-approval-match"
      >
        {translate("widgets.approval.match")}
      </ActionButton>
    </DialogActions>
  );
}

/**
 * Approving is possible only in status "waiting" with nothing started. Once started, the button
 * shows progress as long as the status is still "waiting"; in other statuses it is disabled
 * without it. Declining stays possible throughout.
 */
function AnswerActions({ status, started }: { status: string; started: boolean }) {
  const waiting = status === "waiting";
  return (
    <DialogActions>
      <ActionButton onClick={() => void declineDevice()} data-testid="button-device-approval-decline">
        {translate("widgets.approval.decline")}
      </ActionButton>
      <ActionButton
        tone="primary"
        busy={started && waiting}
        disabled={started || !waiting}
        onClick={() => void approveDevice()}
        data-testid="button-device-approval-approve"
      >
        {translate("widgets.approval.approve")}
      </ActionButton>
    </DialogActions>
  );
}
