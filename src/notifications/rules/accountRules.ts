import { type IPushRule, type IPushRules, type MatrixClient, Method } from "matrix-js-sdk";
import { isRecord } from "../../app/values/isRecord.ts";

/* The account's override rules: the server goes through them from the top, and the first that matches decides. */

export interface WantedPushRule {
  id: string;
  body: Pick<IPushRule, "conditions" | "actions">;
}

type RulePlace = { before: string } | { after: string };

/** Notifies with the ordinary sound. */
export const ALERTING: IPushRule["actions"] = ["notify", { set_tweak: "sound", value: "default" }] as never;

export function overrideRules(rules: IPushRules | undefined): IPushRule[] {
  return rules?.global.override ?? [];
}

/** What the client holds, or what the server says now. */
export async function loadPushRulesCached(client: MatrixClient, fresh = false): Promise<IPushRules> {
  return (!fresh && client.pushRules) || (await client.getPushRules());
}

/** Without a place, a new rule stands before all others that the user has. */
export async function putRule(client: MatrixClient, { id, body }: WantedPushRule, place?: RulePlace): Promise<void> {
  await client.http.authedRequest(Method.Put, rulePath(id), place, body);
}

/** Another device may have been quicker. */
export async function deleteRule(client: MatrixClient, id: string): Promise<void> {
  try {
    await client.http.authedRequest(Method.Delete, rulePath(id));
  } catch (error) {
    if (!isRecord(error) || error.httpStatus !== 404) throw error;
  }
}

const rulePath = (id: string) => `/pushrules/global/override/${encodeURIComponent(id)}`;
