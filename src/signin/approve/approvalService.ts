/*
 * Sends each step of approving another device as an authenticated POST and reduces the loosely
 * typed reply to plain values. One helper carries all the calls, so path prefix and reply handling
 * are the same throughout. Failed requests aren't caught here: they reject, and the sheets turn
 * them into text.
 */
import { type MatrixClient, Method } from "matrix-js-sdk";
import { isRecord } from "../../app/values/isRecord.ts";
import { type Reply, SIGNIN_API_PREFIX, textOf } from "../otherDevice/signinService.ts";

/*
 * The service for signing in with another device's help, as that other device uses it: with its account's access token.
 */

/** What a signed-in device shows to let another one in. */
export interface SigninOffer {
  offerId: string;
  code: string;
  scan: string;
}

/**
 * A reply that is no object becomes `{}`, so callers can read fields without checking first.
 */
async function postSigninAuthed(client: MatrixClient, step: string, body: Reply): Promise<Reply> {
  const reply: unknown = await client.http.authedRequest(Method.Post, `/${step}`, undefined, body, {
    prefix: SIGNIN_API_PREFIX,
  });
  return isRecord(reply) ? reply : {};
}

export async function createSigninOffer(client: MatrixClient): Promise<SigninOffer> {
  const reply = await postSigninAuthed(client, "offer", {});
  return { offerId: textOf(reply.offer_id), code: textOf(reply.code), scan: textOf(reply.scan) };
}

export async function checkSigninOffer(
  client: MatrixClient,
  offerId: string,
): Promise<{ status: "open" | "claimed" | "expired"; deviceName: string }> {
  const reply = await postSigninAuthed(client, "offered", { offer_id: offerId });
  // Whatever isn't a known final state counts as open: a reply without a status gives "open", not
  // an error.
  const status = reply.status === "claimed" || reply.status === "expired" ? reply.status : "open";
  return { status, deviceName: textOf(reply.device_name) };
}

export async function decideSigninOffer(client: MatrixClient, offerId: string, allow: boolean): Promise<void> {
  // The reply is ignored; that the promise resolves is the whole result.
  await postSigninAuthed(client, "decide", { offer_id: offerId, allow });
}

/** The name of the device whose code was scanned. */
export async function lookUpSigninRequest(client: MatrixClient, requestId: string, scan: string): Promise<string> {
  const reply = await postSigninAuthed(client, "look", { request_id: requestId, scan });
  return textOf(reply.device_name);
}

/**
 * Ties the number to allowing, so the compiler rejects an approval without one.
 */
type NumberAnswer = { allow: false } | { allow: true; number: number };

export async function answerSigninRequest(
  client: MatrixClient,
  requestId: string,
  answer: NumberAnswer,
): Promise<void> {
  // The spread puts `allow`, and `number` if present, beside `request_id` in one flat body.
  await postSigninAuthed(client, "answer", { request_id: requestId, ...answer });
}

export async function answerScanSignin(
  client: MatrixClient,
  requestId: string,
  scan: string,
  allow: boolean,
): Promise<void> {
  // The same step as for a number, told apart by `scan` in the body.
  await postSigninAuthed(client, "answer", { request_id: requestId, scan, allow });
}
