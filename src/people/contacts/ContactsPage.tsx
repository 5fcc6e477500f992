/*
 * Fills the place beside the contacts with a fixed icon, title and text; it reads no state and
 * offers no action.
 */
import { UsersRound } from "lucide-react";
import { EmptyState } from "../../app/ui/EmptyState.tsx";
import { translate } from "../../text/translate.ts";

/** Beside the contacts while none is chosen. */
export function ContactsPage() {
  return (
    <main className="settings-pages h-full">
      <EmptyState
        icon={UsersRound}
        title={translate("contacts.empty.title")}
        description={translate("contacts.empty.body")}
      />
    </main>
  );
}
