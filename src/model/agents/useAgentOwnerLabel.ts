import { useEffect, useReducer } from "react";
import { answers } from "../../app/client/answers.ts";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { translate } from "../../text/translate.ts";
import { profileOf } from "../people/profileOf.ts";
import { localPartOf } from "../people/shortUserId.ts";
import { getAgentOwner, useFromAgentMarks } from "./agentMarks.ts";

/** Says whose agent somebody is; null for people, and while the owner isn't known. */
export function useAgentOwnerLabel(userId: string): string | null {
  const ownerId = useFromAgentMarks(() => getAgentOwner(userId));
  const isMine = useSessionStore((state) => state.userId) === ownerId;
  const clientReady = useSessionStore((state) => state.clientReady);
  const [, drawAgain] = useReducer((count: number) => count + 1, 0);
  const name = ownerId && clientReady ? knownNameOf(ownerId) : undefined;
  const asks = clientReady && !isMine && name === undefined;

  // A list shows thousands of people, few of them agents: an observer for each would be dear.
  useEffect(() => {
    if (!ownerId || !asks) return undefined;
    let shown = true;
    answers.query(profileOf(ownerId)).then(
      () => shown && drawAgain(),
      () => undefined,
    );
    return () => {
      shown = false;
    };
  }, [ownerId, asks]);

  if (!ownerId) return null;
  if (isMine) return translate("shared.people.yourAgent");
  return translate("shared.people.agentOf", { owner: name || localPartOf(ownerId) });
}

function knownNameOf(userId: string): string | undefined {
  const name = getClient()?.getUser(userId)?.displayName;
  return name && name !== userId ? name : answers.getQueryData(profileOf(userId).queryKey)?.name;
}
