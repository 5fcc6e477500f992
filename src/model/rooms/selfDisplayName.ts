import type { MatrixClient } from "matrix-js-sdk";
import { translate } from "../../text/translate.ts";

/** The user's own name, as their notes to self carry it. */
export function selfDisplayName(client: MatrixClient | undefined): string {
  const userId = client?.getUserId();
  if (!userId) return translate("chats.you");
  return client?.getUser(userId)?.displayName || userId.slice(1);
}
