import { lazyModule } from "../../app/waiting/lazyModule.ts";
import { translate } from "../../text/translate.ts";

const useDialog = lazyModule(() => import("./NewChatDialog.tsx"));

/** The dialog that starts a chat, loaded on first use. */
export function NewChat({ onClose, onError }: { onClose(): void; onError(text: string): void }) {
  const { loaded } = useDialog(() => {
    onClose();
    onError(translate("chats.notLoaded"));
  });
  return loaded && <loaded.NewChatDialog onClose={onClose} />;
}
