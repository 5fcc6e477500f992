/*
 * Tells the user that a file exceeds the server's upload limit. The dialog shows whatever refusal
 * `exceedsKnownUploadLimit` has left in the shared store, so the uploading code needs no link to
 * the view, and closing it empties the store again.
 */
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { ConfirmDialog } from "../../app/ui/ConfirmDialog.tsx";
import { translate } from "../../text/translate.ts";
import { useRefusedUploadStore } from "./uploadLimit.ts";

/** No line ends between the number and its unit. */
const megabytes = (bytes: number) =>
  translate("widgets.tooLarge.megabytes", { value: Math.ceil(bytes / 2 ** 20) }).replace(" ", "\u00a0");

const close = () => useRefusedUploadStore.setState({ refused: undefined });

export function FileTooLargeDialog() {
  const refused = useRefusedUploadStore((state) => state.refused);
  if (!refused) return null;
  const kind = refused.isVideo ? "video" : "file";
  // Both sizes are rounded up: 10.2 units of 2 ** 20 bytes read as 11.
  return (
    <ConfirmDialog
      open
      onClose={close}
      title={translate(`widgets.tooLarge.${kind}.title`)}
      testId="dialog-file-too-large"
      actions={
        <ActionButton tone="primary" onClick={close}>
          {translate("widgets.tooLarge.ok")}
        </ActionButton>
      }
    >
      {translate(`widgets.tooLarge.${kind}.body`, { size: megabytes(refused.size), limit: megabytes(refused.limit) })}
    </ConfirmDialog>
  );
}
