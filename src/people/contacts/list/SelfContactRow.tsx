/*
 * Shows the user's own entry as a button that opens their notes room, which is made sure of first.
 * `useAttempt` supplies the busy state and the error text for the line below the name, and
 * `useLatest` decides whether the outcome may still navigate.
 */
import { useNavigate } from "react-router";
import { nextClient } from "../../../app/client/sending/clientFor.ts";
import { chatPath } from "../../../app/links/chatPath.ts";
import { useAttempt } from "../../../app/waiting/useAttempt.ts";
import { useLatest } from "../../../app/waiting/useLatest.ts";
import { ensureNotesToSelfRoom } from "../../../rooms/notesToSelf.ts";
import { translate } from "../../../text/translate.ts";
import { ContactLine } from "../ContactLine.tsx";
import { useOwnEntry } from "../useOwnEntry.ts";

/** The user's own row, which leads to their notes. */
export function SelfContactRow() {
  const me = useOwnEntry();
  const navigate = useNavigate();
  const runs = useLatest();
  const { busy, error, attempt } = useAttempt("[Contacts] Failed to open Notes to self:");

  async function open(): Promise<void> {
    // Begun before the first wait, so that runs are ordered by when they were started and not by
    // when they finish.
    const isLatest = runs.begin();
    const roomId = await ensureNotesToSelfRoom(await nextClient());
    // A run that is no longer the latest must not pull the user to another page.
    if (isLatest()) await navigate(chatPath(roomId));
  }

  // An error takes the place of this hint in the row and may fill two lines.
  const hint = translate(busy ? "contacts.selfRow.opening" : "contacts.selfRow.hint");
  return (
    <button
      type="button"
      className="chat-row"
      disabled={busy}
      onClick={() => void attempt(open, translate("contacts.selfRow.openFailed"))}
      data-testid="contact-self"
    >
      <ContactLine
        entry={me}
        mark={<span className="badge">{translate("contacts.selfRow.you")}</span>}
        note={<span className={error ? "line-clamp-2 text-danger" : "cut"}>{error || hint}</span>}
      />
    </button>
  );
}
