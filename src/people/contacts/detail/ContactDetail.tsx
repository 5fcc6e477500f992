/*
 * Shows one user ID as a profile, a spinner or a message of trouble, under a head that stands in
 * each of these cases. ContactDetail turns away strings that are no user ID, and Somebody asks for
 * the profile. What it shows follows from two things: the answer so far, and whether the time for
 * this attempt has run out. Raising the attempt renews both the question and the time limit.
 */
import { ArrowLeft, UserRoundX } from "lucide-react";
import { type ReactNode, useEffect, useState } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { isRefusal } from "../../../app/client/sending/isRefusal.ts";
import { USER_ID } from "../../../app/links/links.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { IconButton } from "../../../app/ui/IconButton.tsx";
import { translate } from "../../../text/translate.ts";
import { useContactProfile } from "../contactProfile.ts";
import { Waiting } from "../Waiting.tsx";
import { ContactOptions } from "./ContactOptions.tsx";
import { ProfileBlock } from "./ProfileBlock.tsx";

/**
 * Fifteen seconds, after which the spinner gives way to the message with a retry button.
 */
const LOAD_LIMIT_MS = 15_000;

export interface WayBack {
  to: "Members" | "Chat" | "Contacts";
  go(): void;
}

interface ContactDetailProps {
  userId: string;
  back?: WayBack;
  /** Told before the user is taken elsewhere. */
  onLeave?(): void;
  /** The group whose recent messages go with a report. */
  roomId?: string;
}

/** One person or agent: who they are, what the user has in common with them, and what can be done. */
export function ContactDetail(props: ContactDetailProps) {
  // A string that doesn't match gets no further than this, so no profile is asked for.
  if (USER_ID.test(props.userId)) return <Somebody {...props} />;
  return (
    <>
      <Head back={props.back} />
      <Trouble text={translate("contacts.detail.notFound")} />
    </>
  );
}

function Somebody({ userId, back, onLeave, roomId }: ContactDetailProps) {
  const isMe = useSessionStore((state) => state.userId === userId);
  const [attempt, setAttempt] = useState(0);
  // Holds the number of the attempt that ran out, not a flag. After a retry the current attempt is
  // 1 while this is still 0, so the spinner returns without any reset.
  const [timedOutAttempt, setTimedOutAttempt] = useState<number>();
  const answer = useContactProfile(userId, attempt);
  // The server invites people who don't exist. Who was in a chat with the user does, or did.
  const isKnown = !answer?.failure || Boolean(getClient()?.getUser(userId));
  // Before an answer comes, isKnown is true but there is no profile yet. When the question fails
  // for somebody the client knows, the profile still shows, with the ID as its name.
  const profile = isKnown ? answer?.profile : undefined;
  // A refusal reads as not found and gets no retry button; another failure, or running out of
  // time, can be tried again.
  const isMissing = !profile && isRefusal(answer?.failure);
  // Each attempt gets its own full time, and the cleanup stops the timer of the one before. An
  // answer doesn't stop it, but running out then changes nothing, as isLate is already true.
  useEffect(() => {
    const timer = setTimeout(() => setTimedOutAttempt(attempt), LOAD_LIMIT_MS);
    return () => clearTimeout(timer);
  }, [attempt]);

  // An answer ends the waiting at once, so a failure shows without the rest of the fifteen
  // seconds.
  const isLate = answer !== undefined || timedOutAttempt === attempt;
  return (
    <>
      <Head back={back}>
        {profile && !isMe && <ContactOptions profile={profile} onLeave={onLeave} roomId={roomId} />}
      </Head>
      {profile && <ProfileBlock profile={profile} isMe={isMe} onLeave={onLeave} />}
      {!profile && !isLate && <Waiting late />}
      {isMissing && <Trouble text={translate("contacts.detail.notFound")} />}
      {!profile && !isMissing && isLate && (
        <Trouble text={translate("contacts.detail.loadFailed")}>
          <ActionButton tone="primary" onClick={() => setAttempt(attempt + 1)}>
            {translate("contacts.detail.tryAgain")}
          </ActionButton>
        </Trouble>
      )}
    </>
  );
}

/**
 * The label's key is built from `back.to`: "Chat" reads `contacts.detail.backToChat`, so a new way
 * back needs a text of its own.
 */
function Head({ back, children }: { back?: WayBack; children?: ReactNode }) {
  return (
    <header className="panel-head contact-head">
      {back && <IconButton icon={ArrowLeft} label={translate(`contacts.detail.backTo${back.to}`)} onClick={back.go} />}
      {children}
    </header>
  );
}

function Trouble({ text, children }: { text: string; children?: ReactNode }) {
  return (
    <div className="empty">
      <span className="circle">
        <UserRoundX className="icon s24" aria-hidden />
      </span>
      <p>{text}</p>
      {children}
    </div>
  );
}
