import { getClient } from "../../app/client/clientState.ts";
import { getAgentOwner, useFromAgentMarks } from "./agentMarks.ts";

/**
 * Agents work for their owner: nobody else finds them, or writes to them first. The view draws again only when a mark
 * takes somebody out, which matters where thousands are listed.
 */
export function useWithoutOthersAgents<Person extends { userId: string }>(people: readonly Person[]): Person[] {
  // As one text, which stays the same while nothing changes here.
  const ids = useFromAgentMarks(() => idsOfOthersAgents(people));
  const left = new Set(ids.split(" "));
  return people.filter(({ userId }) => !left.has(userId));
}

function idsOfOthersAgents(people: readonly { userId: string }[]): string {
  const me = getClient()?.getUserId();
  const isOthers = (owner: string | undefined) => Boolean(owner) && owner !== me;
  return people
    .filter(({ userId }) => isOthers(getAgentOwner(userId)))
    .map(({ userId }) => userId)
    .join(" ");
}
