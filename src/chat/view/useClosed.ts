import { useIsUserIgnored } from "../../model/people/ignoredUsers.ts";
import type { ChatFacts } from "./useChatFacts.ts";

export type Closed = NonNullable<ChatFacts["closed"]> | "blocked";

/** Why the user can't write in a chat, nor in its threads. In a direct chat also while they have the other side blocked. */
export function useClosed({ closed, partnerId }: ChatFacts): Closed | undefined {
  const isBlocked = useIsUserIgnored(partnerId);
  return closed ?? (isBlocked ? "blocked" : undefined);
}
