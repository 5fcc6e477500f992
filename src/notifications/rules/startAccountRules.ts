import type { MatrixClient } from "matrix-js-sdk";
import { startAlertRule } from "./alertRules.ts";
import { startThreadRules } from "./syncThreadRules.ts";

/** Keeps both families of the account's push rules. Neither touches the other's. */
export function startAccountRules(client: MatrixClient): () => void {
  const stops = [startAlertRule(client), startThreadRules(client)];
  return () => {
    for (const stop of stops) stop();
  };
}
