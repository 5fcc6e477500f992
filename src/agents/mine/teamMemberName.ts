import type { MyAgent } from "../../model/agents/myAgentsStore.ts";
import { translate } from "../../text/translate.ts";

/** `nameInRoom` may be the user ID, which is what a member without a name is called. */
export function teamMemberName(
  userId: string,
  ownUserId: string | null | undefined,
  nameInRoom: string | null | undefined,
  myAgents: readonly MyAgent[],
): string {
  if (userId === ownUserId) return translate("shared.people.you");
  if (nameInRoom && nameInRoom !== userId) return nameInRoom;
  const agent = myAgents.find((mine) => mine.userId === userId);
  return agent?.name || nameInRoom || userId.replace(/:.*/, "");
}
