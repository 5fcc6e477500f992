import { isRecord } from "../../app/values/isRecord.ts";

/** In a message of the server or of an agent that asks to let somebody sign in. */
export const SIGNIN_REQUEST_CONTENT_KEY = "com.wyndlark.signin_request";
/** Tells all devices that a request has been answered on one of them. */
export const SIGNIN_RESULT_EVENT_TYPE = "com.wyndlark.signin_result";

/** Carries an agent's request in the user's room with the server, where the agent can't take it back. */
export const AGENT_SIGNIN_EVENT_TYPE = "com.wyndlark.agent_signin_request";

/** Speaks for a user's server, in a room that it made for that. */
export const systemUserOf = (userId: string) => `@wyndlark-system:${userId.slice(userId.indexOf(":") + 1)}`;

interface SigninRequest {
  id: string;
  /** Three numbers, one of which the new device shows. */
  choices: number[];
  expiresTs: number;
  deviceName?: string;
}

/** The request in a message, when it is whole: half a question can't be answered. */
export function readSigninRequest(
  content: Record<string, unknown>,
  key = SIGNIN_REQUEST_CONTENT_KEY,
): SigninRequest | undefined {
  const request = content[key];
  if (!isRecord(request)) return undefined;
  const { id, expires_ts: expiresTs, device_name: deviceName } = request;
  const choices = Array.isArray(request.choices) ? request.choices.filter((choice) => typeof choice === "number") : [];
  if (typeof id !== "string" || typeof expiresTs !== "number" || choices.length !== 3) return undefined;
  const name = typeof deviceName === "string" ? deviceName.trim() : "";
  return { id, choices, expiresTs, deviceName: name || undefined };
}
