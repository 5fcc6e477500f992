import { useEffect, useState } from "react";
import { followArrivals } from "../../room/live/followArrivals.ts";
import type { OpenChat } from "../../room/openChat.ts";

/** What a screen reader says while others write. Nobody sees it. */
export function Arrivals({ chat }: { chat: OpenChat | undefined }) {
  const [text, setText] = useState("");
  useEffect(() => chat && followArrivals(chat, setText), [chat]);
  return (
    <p className="sr-only select-none" aria-live="polite" data-testid="arrivals">
      {text}
    </p>
  );
}
