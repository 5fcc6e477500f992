/*
 * Gives callers the current client, or throws a translated message when there is none.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { translate } from "../../text/translate.ts";
import { getClient } from "./clientState.ts";

export function requireClient(): MatrixClient {
  const client = getClient();
  if (!client) throw new Error(translate("auth.setup.notReady"));
  return client;
}
