import type { MouseEvent } from "react";
import { useNavigate } from "react-router";
import { getClient } from "../client/clientState.ts";
import { chatPath } from "./chatPath.ts";
import { contactPath } from "./contactPath.ts";
import { parseChatLink } from "./links.ts";

/**
 * For texts that somebody else wrote. Keeps a link to a person or to one of the user's chats inside the app: a second tab
 * would take the client over. A link to oneself leads nowhere.
 */
export function useTextLinkClick(): (click: MouseEvent) => void {
  const navigate = useNavigate();
  return (click) => {
    // A code block's Copy button can be made to stand inside a link.
    if (click.target instanceof Element && click.target.closest("a button")) return click.preventDefault();
    const address = click.target instanceof Element ? click.target.closest("a")?.href : undefined;
    const target = address ? parseChatLink(address) : undefined;
    if (!target) return;
    const client = getClient();
    if (target.kind === "user") {
      click.preventDefault();
      const state = { returnTo: location.pathname };
      if (target.id !== client?.getUserId()) void navigate(contactPath(target.id), { state });
      return;
    }
    if (client?.getRoom(target.id)?.getMyMembership() !== "join") return;
    click.preventDefault();
    void navigate(chatPath(target.id));
  };
}
