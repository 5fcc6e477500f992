/*
 * Lists the people the user has direct chats with, narrowed by a search, and puts a button beside
 * each that invites them into the room. A shareable link to the room stands above the list with
 * its own copy button. A press runs one invitation through useAttempt, which supplies the busy
 * flag and the error text for the page. What a row shows is worked out anew on each render from
 * the room's member list, the ids invited from this page and the attempt under way.
 */
import { KnownMembership, type Room } from "matrix-js-sdk";
import { Check, Copy } from "lucide-react";
import { useState } from "react";
import { askedWait, withRateLimitRetry } from "../../../app/client/rateLimit.ts";
import { clientFor } from "../../../app/client/sending/clientFor.ts";
import { chatShareLink } from "../../../app/links/links.ts";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { SearchField } from "../../../app/ui/SearchField.tsx";
import { AlertText } from "../../../app/ui/settings/AlertText.tsx";
import { useAttempt } from "../../../app/waiting/useAttempt.ts";
import { matchingPeople, type Person } from "../../../model/people/person.ts";
import { PersonLine } from "../../../model/people/PersonLine.tsx";
import { useRoomMembers } from "../../../model/people/useRoomMembers.ts";
import { translate } from "../../../text/translate.ts";
import { useDmContacts } from "../../direct/useDmContacts.ts";
import { Subpage } from "../Subpage.tsx";

/** Invites contacts into a group. The SDK hands each of them the keys of its history, unless the room hides that. */
export function InvitePeoplePage({ room, onBack }: { room: Room; onBack(): void }) {
  const [query, setQuery] = useState("");
  const contacts = matchingPeople(useDmContacts(), query);
  const members = useRoomMembers(room.roomId);
  // One id is enough, because the buttons of all rows are disabled while an invitation is under
  // way. It tells which row shows the progress.
  const [latest, setLatest] = useState<string>();
  // Bridges the time between a finished invitation and the member list showing it. Without these
  // ids the row would offer "invite" again in between.
  const [invited, setInvited] = useState<readonly string[]>([]);
  const { busy, error, attempt } = useAttempt("[Invite] Couldn't invite:");

  // Records the row before anything is awaited, so that stateOf can mark it as "inviting" as soon
  // as the attempt is busy.
  function invite({ userId, name }: Person): void {
    setLatest(userId);
    const send = async () => {
      const client = await clientFor(room.roomId);
      await withRateLimitRetry(() => client.invite(room.roomId, userId));
      // Reached only when the invitation resolved; a rejection skips it and the row can be pressed
      // again. The updater form matters because the array captured before the awaits may be out of
      // date by now.
      setInvited((earlier) => [...earlier, userId]);
    };
    // The second argument turns a failure into the text under the list. A failure with no wait
    // attached gets the general message, one with a wait says when to try again.
    void attempt(send, (reason) => {
      const wait = askedWait(reason);
      if (wait === undefined) return translate("chats.invite.failed", { name });
      // The wait is in milliseconds and is rounded up to whole minutes: 90,000 gives 1.5 and so 2.
      // A wait of 0 would round to 0, which the lower bound lifts to 1.
      return translate("chats.invite.tooSoon", { name, minutes: Math.max(1, Math.ceil(wait / 60_000)) });
    });
  }

  function stateOf({ userId }: Person): "joined" | "invited" | "inviting" | "invite" {
    // The order of the checks matters. "joined" comes first, so somebody invited here who has
    // since accepted doesn't stay at "invited". People missing from the member list have no
    // membership and fall through to the last two checks.
    const membership = members.find((member) => member.userId === userId)?.membership;
    if (membership === KnownMembership.Join) return "joined";
    if (membership === KnownMembership.Invite || invited.includes(userId)) return "invited";
    return busy && latest === userId ? "inviting" : "invite";
  }

  return (
    <Subpage title={translate("chats.invite.title", { name: room.name })} busy={busy} onBack={onBack}>
      <RoomLink roomId={room.roomId} />
      <p className="hint">{translate("chats.invite.privateNote")}</p>
      {!query && <h3 className="caption mt-2">{translate("chats.invite.suggested")}</h3>}
      <SearchField
        autoFocus
        value={query}
        onChange={setQuery}
        placeholder={translate("chats.invite.search")}
        aria-label={translate("chats.invite.searchLabel")}
        data-testid="input-invite-user"
      />
      {contacts.length === 0 && (
        <p className="hint">{translate(query ? "chats.invite.noMatches" : "chats.invite.noContacts")}</p>
      )}
      <div>
        <ul>
          {contacts.map((contact) => {
            // Decides the tone, the spinner, whether the button can be pressed and the translation
            // key of its label, so a new state also needs a text under "chats.invite".
            const state = stateOf(contact);
            return (
              <li key={contact.userId} className="person-row px-0">
                <PersonLine person={contact} size={36} />
                <ActionButton
                  tone={state === "invite" ? "primary" : "secondary"}
                  busy={state === "inviting"}
                  disabled={busy || state !== "invite"}
                  onClick={() => invite(contact)}
                >
                  {translate(`chats.invite.${state}`)}
                </ActionButton>
              </li>
            );
          })}
        </ul>
        {error && <AlertText belowList>{error}</AlertText>}
      </div>
    </Subpage>
  );
}

/**
 * Has a useAttempt of its own, so a failed copy is reported beside the link and doesn't make the
 * page or the invite buttons busy.
 */
function RoomLink({ roomId }: { roomId: string }) {
  const link = chatShareLink(roomId);
  const [copied, setCopied] = useState(false);
  const { error, attempt } = useAttempt("[Invite] Couldn't copy the link:");
  // The tick appears only after the clipboard took the text. A refused write rejects, which leaves
  // the copy icon in place and lets attempt show the error.
  const copy = () => navigator.clipboard.writeText(link).then(() => setCopied(true));
  const Icon = copied ? Check : Copy;
  return (
    <>
      <div className="flex items-center gap-2">
        <input
          className="text-box cut"
          readOnly
          value={link}
          aria-label={translate("chats.invite.link")}
          onFocus={(event) => event.target.select()}
        />
        <ActionButton
          aria-label={translate("chats.invite.copyLink")}
          onClick={() => void attempt(copy, translate("chats.invite.copyFailed"))}
        >
          <Icon className="icon s16" aria-hidden />
          {translate(copied ? "chats.invite.copied" : "chats.invite.copy")}
        </ActionButton>
      </div>
      {error && <AlertText>{error}</AlertText>}
    </>
  );
}
