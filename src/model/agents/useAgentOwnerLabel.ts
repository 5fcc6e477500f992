import type { MatrixClient } from "matrix-js-sdk";
import { useEffect, useReducer } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { profileNameCacheFor, requestProfileName } from "../../app/client/memberNames.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { translate } from "../../text/translate.ts";
import { localPartOf } from "../people/shortUserId.ts";
import { getAgentOwner, useFromAgentMarks } from "./agentMarks.ts";

/** Says whose agent somebody is; null for people, and while the owner isn't known. */
export function useAgentOwnerLabel(userId: string): string | null {
  const ownerId = useFromAgentMarks(() => getAgentOwner(userId));
  const isMine = useSessionStore((state) => state.userId) === ownerId;
  const clientReady = useSessionStore((state) => state.clientReady);
  const [, drawAgain] = useReducer((count: number) => count + 1, 0);
  const client = clientReady ? getClient() : undefined;
  const name = ownerId && client ? knownNameOf(client, ownerId) : undefined;
  const asks = Boolean(ownerId) && !isMine && !name;

  useEffect(() => {
    if (!client || !ownerId || !asks) return undefined;
    let shown = true;
    void requestProfileName(client, ownerId).then(() => shown && drawAgain());
    return () => {
      shown = false;
    };
  }, [client, ownerId, asks]);

  if (!ownerId) return null;
  if (isMine) return translate("shared.people.yourAgent");
  return translate("shared.people.agentOf", { owner: name || localPartOf(ownerId) });
}

function knownNameOf(client: MatrixClient, userId: string): string | undefined {
  const name = client.getUser(userId)?.displayName;
  return name && name !== userId ? name : profileNameCacheFor(client).names.get(userId);
}
