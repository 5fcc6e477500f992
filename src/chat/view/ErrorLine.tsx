import { X } from "lucide-react";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { translate } from "../../text/translate.ts";

interface ErrorLineProps {
  text: string;
  onClose: () => void;
  testId?: string;
}

/** Says beside the messages what just went wrong, until something else is done or the user has read it. */
export function ErrorLine({ text, onClose, testId }: ErrorLineProps) {
  if (!text) return null;
  return (
    <div className="chat-error" role="alert" data-testid={testId}>
      <p>{text}</p>
      <IconButton icon={X} label={translate("chats.close")} onClick={onClose} />
    </div>
  );
}
