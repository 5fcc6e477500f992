/*
 * Holds the state behind the actions on one person: the open question in `step` and the closing
 * message in `toast`. Blocking and reporting end in `finish`, which closes the question and sets
 * the message together. Removing ends in navigation instead, and its failure in an alert.
 */
import { useState } from "react";
import { useNavigate } from "react-router";
import { nextClient } from "../../../app/client/sending/clientFor.ts";
import { chatWith } from "../../../rooms/direct/chatWith.ts";
import { reportUser } from "../../../rooms/settings/report/reports.ts";
import { translate } from "../../../text/translate.ts";
import { setUserIgnored } from "../../blocked/setUserIgnored.ts";
import { removeContact } from "./removeContact.ts";

type Step = "options" | "block" | "report" | "remove";

interface Subject {
  userId: string;
  name: string;
  roomId?: string;
  onLeave?(): void;
}

/** Blocking, reporting and removing somebody: which question is open, and how it ended. */
export function useContactActions({ userId, name, roomId, onLeave }: Subject) {
  // Undefined while no question is open.
  const [step, setStep] = useState<Step>();
  const [toast, setToast] = useState("");
  const navigate = useNavigate();

  function finish(message: string): void {
    setStep(undefined);
    setToast(message);
  }

  async function setBlocked(blocked: boolean): Promise<void> {
    try {
      await setUserIgnored(userId, blocked);
      finish(translate(blocked ? "contacts.detail.blocked" : "contacts.detail.unblocked", { name }));
    } catch (error) {
      console.error("[ContactDetail] Block change failed:", error);
      // Doesn't go through `finish`, so a question that is open stays open and can be answered
      // again.
      setToast(translate("contacts.detail.blockFailed"));
    }
  }

  /** The sheet shows a failure itself. */
  async function report(reason: string, block: boolean): Promise<void> {
    const client = await nextClient();
    // The room given by the caller wins; without one, the direct chat with the person is used, if
    // there is one.
    await reportUser(client, userId, reason, roomId ?? chatWith(client, userId)?.roomId);
    if (block) await setUserIgnored(userId, true);
    // Reached only when the report, and the block if asked for, went through. A rejection passes
    // to the caller and leaves the step open.
    finish(translate(block ? "contacts.detail.reportedAndBlocked" : "contacts.detail.reported"));
  }

  async function remove(): Promise<void> {
    try {
      await removeContact(await nextClient(), userId);
      // Comes after the removal has succeeded, so a failed one neither calls `onLeave` nor leaves
      // the page.
      onLeave?.();
      void navigate("/contacts");
    } catch (error) {
      console.error("[ContactDetail] Failed to remove contact:", error);
      alert(translate("contacts.detail.removeFailed"));
    }
    // Runs after success and failure alike, so the question closes either way.
    setStep(undefined);
  }

  return { step, setStep, toast, clearToast: () => setToast(""), setBlocked, report, remove };
}
