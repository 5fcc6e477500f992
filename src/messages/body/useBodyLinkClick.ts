import type { MouseEvent } from "react";
import { useNavigate } from "react-router";
import { getClient } from "../../app/client/clientState.ts";
import { chatPath } from "../../app/links/chatPath.ts";
import { parseChatLink } from "../../app/links/links.ts";

/** Keeps a link to one of the user's chats inside the app. A link to oneself leads nowhere; all others open in a new tab. */
export function useBodyLinkClick(): (click: MouseEvent) => void {
  const navigate = useNavigate();
  return (click) => {
    const address = click.target instanceof Element ? click.target.closest("a")?.href : undefined;
    const target = address ? parseChatLink(address) : undefined;
    if (!target) return;
    const client = getClient();
    if (target.id === client?.getUserId()) click.preventDefault();
    if (client?.getRoom(target.id)?.getMyMembership() !== "join") return;
    click.preventDefault();
    void navigate(chatPath(target.id));
  };
}
