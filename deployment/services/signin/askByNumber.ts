import { randomInt } from "node:crypto";
import { attemptLimit } from "../attemptLimit.ts";
import { Refusal } from "../refusal.ts";
import type { SigninRequest } from "./signinRequests.ts";

export const SIGNIN_RESULT = "com.wyndlark.signin_result";

/** Limits how often somebody is asked, for each account that others want to enter. */
export const questionLimit = () => attemptLimit(5, 20);

/** What the new device shows. */
export const drawNumber = () => randomInt(12, 98);

/**
 * The message that puts a request before whoever may answer it. Anybody can ask: the owner would read words of theirs as
 * if the app said them, for instance which number to tap.
 */
export function question({ id, expiresTs }: SigninRequest, number: number, body: string, knownName?: string) {
  return {
    msgtype: "m.text",
    body,
    "com.wyndlark.signin_request": { id, choices: choicesWith(number), expires_ts: expiresTs, device_name: knownName },
  };
}

/** What the new device gets, to wait with. */
export function ticket({ id, secret, expiresTs }: SigninRequest) {
  return { request_id: id, secret, expires_ts: expiresTs };
}

export function lapsed(): Refusal {
  return new Refusal(404, "M_NOT_FOUND", "That sign-in was already answered or has expired.");
}

export function wrongNumber(): Refusal {
  return new Refusal(403, "M_FORBIDDEN", "That wasn't the number on the other device. Nothing was signed in.");
}

/**
 * The right number among two wrong ones. It is as likely to be the lowest, the middle or the highest, whichever it is:
 * nobody can ask until they get one that they know the place of.
 */
export function choicesWith(number: number): number[] {
  const lower = randomInt(3);
  const choices = new Set([number]);
  while (choices.size <= lower) choices.add(randomInt(10, number));
  while (choices.size < 3) choices.add(randomInt(number + 1, 100));
  return [...choices].toSorted((one, other) => one - other);
}
