/*
 * Draws an arrow button that goes to the fixed chat list route, not one step back in the history,
 * so it also works on a page that was opened directly.
 */
import { ArrowLeft } from "lucide-react";
import { useNavigate } from "react-router";
import { translate } from "../../text/translate.ts";
import { IconButton } from "./IconButton.tsx";

export function BackToChats() {
  const navigate = useNavigate();
  return (
    <IconButton
      icon={ArrowLeft}
      label={translate("chats.backToChats")}
      onClick={() => void navigate("/chats")}
      data-testid="button-back"
    />
  );
}
