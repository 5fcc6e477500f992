/*
 * Names the people who couldn't be invited and leads on to the group: the button and closing the
 * dialog both call onOpen, as the group already exists.
 */
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { ConfirmDialog } from "../../app/ui/ConfirmDialog.tsx";
import type { Person } from "../../model/people/person.ts";
import { joinNames } from "../../text/nameList.ts";
import { translate } from "../../text/translate.ts";

/** Says who is missing in a group that was made, before it opens. */
export function NotAllInvited({ missing, onOpen }: { missing: readonly Person[]; onOpen(): void }) {
  // Always open while mounted. The parent decides by rendering it or not.
  return (
    <ConfirmDialog
      open
      onClose={onOpen}
      title={translate("chats.newChat.missingTitle")}
      actions={
        <ActionButton tone="primary" onClick={onOpen}>
          {translate("invitations.openChat")}
        </ActionButton>
      }
    >
      {translate("chats.newChat.missingBody", { names: joinNames(missing.map(({ name }) => name)) })}
    </ConfirmDialog>
  );
}
