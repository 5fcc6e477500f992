import { useIsUserIgnored } from "../../model/people/ignoredUsers.ts";
import type { ChatFacts } from "./useChatFacts.ts";

/** The other side of a direct chat, while the user has them blocked: then nothing is written there, in no thread either. */
export function useBlockedPartner({ partnerId }: ChatFacts): string | undefined {
  return useIsUserIgnored(partnerId) ? partnerId : undefined;
}
