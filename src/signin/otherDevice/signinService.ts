import { HOMESERVER_BASE_URL } from "../../app/session/homeserver.ts";
import { translate } from "../../text/translate.ts";
import { parseJsonRecord } from "../fetchJsonWithTimeout.ts";
import { isSigninMethod, type SigninMethod } from "../login/signinMethods.ts";
import { parseSigninClaimLink } from "./signinLinks.ts";

/*
 * The deployment's service for signing in with the help of a device that is already signed in, as the new device uses
 * it: it asks (by name, by a code to scan, or by claiming an offer) and polls for the answer.
 */
export const SIGNIN_API_PREFIX = "/_synapse/client/wyndlark/signin/v1";

/** How often the new device asks for the answer. */
export const SIGNIN_POLL_MS = 2000;

/** What the new device holds while it waits. */
export interface SigninTicket {
  requestId: string;
  secret: string;
}
/** Asked by name: the person taps this number on the other device. */
export interface NumberTicket extends SigninTicket {
  number: number;
}
/** Asked with a code that the other device scans. */
export interface ScanTicket extends SigninTicket {
  scan: string;
}

export type SigninWaitResult =
  | { status: "allowed"; userId: string; loginToken: string }
  | { status: "denied" | "expired" | "waiting" };

/** Its message is the text to show. */
class SigninError extends Error {
  readonly errcode?: string;

  constructor(message: string, errcode?: string) {
    super(message);
    this.name = "SigninError";
    this.errcode = errcode;
  }
}

export type Reply = Record<string, unknown>;

export const textOf = (value: unknown): string => (typeof value === "string" ? value : "");
const numberOf = (value: unknown): number => (typeof value === "number" ? value : 0);

function refusalText(status: number, reply: Reply): string {
  if (status === 429) return translate("shared.phoneSignin.tooManyTries");
  if (status === 404 || status === 405) return translate("shared.phoneSignin.unavailable");
  return textOf(reply.error) || translate("shared.phoneSignin.failed");
}

async function postSignin(step: string, body: Reply): Promise<Reply> {
  let response: Response;
  try {
    response = await fetch(`${HOMESERVER_BASE_URL}${SIGNIN_API_PREFIX}/${step}`, {
      method: "POST",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify(body),
    });
  } catch {
    throw new SigninError(translate("shared.phoneSignin.offline"));
  }
  const reply = parseJsonRecord(await response.text().catch(() => ""));
  if (response.ok) return reply;
  throw new SigninError(refusalText(response.status, reply), textOf(reply.errcode) || undefined);
}

function toSigninTicket(reply: Reply): SigninTicket {
  return { requestId: textOf(reply.request_id), secret: textOf(reply.secret) };
}

/** The ways that the account of an e-mail address signs in with; nothing when nobody can tell. Never fails. */
export async function lookUpSigninMethods(
  email: string,
  baseUrl = HOMESERVER_BASE_URL,
): Promise<SigninMethod[] | undefined> {
  try {
    const response = await fetch(`${baseUrl.replace(/\/+$/, "")}${SIGNIN_API_PREFIX}/methods`, {
      method: "POST",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify({ email: email.trim() }),
    });
    if (!response.ok) return undefined;
    const { methods } = parseJsonRecord(await response.text());
    return Array.isArray(methods) ? methods.filter(isSigninMethod) : undefined;
  } catch {
    return undefined;
  }
}

export async function requestPhoneSignin(user: string, deviceName: string): Promise<NumberTicket> {
  const reply = await postSignin("request", { user, device_name: deviceName });
  return { ...toSigninTicket(reply), number: numberOf(reply.number) };
}

export async function requestScanSignin(deviceName: string): Promise<ScanTicket> {
  const reply = await postSignin("scan", { device_name: deviceName });
  return { ...toSigninTicket(reply), scan: textOf(reply.scan) };
}

async function claimSignin(claim: Reply): Promise<SigninTicket> {
  try {
    return toSigninTicket(await postSignin("claim", claim));
  } catch (error) {
    // Only with this code does the service itself say so; without it there is no such service.
    if (!(error instanceof SigninError) || error.errcode !== "M_NOT_FOUND") throw error;
    throw new SigninError(translate("auth.other.wrongCode"), error.errcode);
  }
}

export function claimSigninByCode(code: string, deviceName: string): Promise<SigninTicket> {
  return claimSignin({ code, device_name: deviceName });
}

/** Takes any scanned text: one that isn't a claim link is refused without asking the service. */
export async function claimSigninByLink(text: string, deviceName: string): Promise<SigninTicket> {
  const link = parseSigninClaimLink(text);
  if (!link) throw new SigninError(translate("auth.other.notOurCode"));
  return claimSignin({ offer_id: link.offerId, scan: link.scan, device_name: deviceName });
}

export async function waitForSignin(ticket: SigninTicket): Promise<SigninWaitResult> {
  const reply = await postSignin("wait", { request_id: ticket.requestId, secret: ticket.secret });
  if (reply.status === "allowed") {
    const userId = textOf(reply.user_id);
    const loginToken = textOf(reply.login_token);
    return userId && loginToken ? { status: "allowed", userId, loginToken } : { status: "denied" };
  }
  return { status: reply.status === "denied" || reply.status === "expired" ? reply.status : "waiting" };
}
