import { markSheetOpenFor } from "../../app/ui/overlay/openSheets.ts";

/*
 * What a sign-in with another device means for the steps after it. In memory only: a reload forgets it.
 */
const PHONE_SIGNIN_FOLLOW_ON_MS = 3 * 60_000;
const FOLLOW_ON_SHEET_MS = 60_000;

let phoneSignin = false;
let lastApprovalTs = 0;

/** This device was just let in by another one, so that one is at hand to approve reading the chats too. */
export function markPhoneSignin(): void {
  phoneSignin = true;
}

export const wasPhoneSignin = (): boolean => phoneSignin;

export function clearPhoneSigninMark(): void {
  phoneSignin = false;
}

/** This device just let another one in: for a while its request for the chats is approved without a tap. */
export function openPhoneSigninFollowOn(): void {
  lastApprovalTs = Date.now();
  markSheetOpenFor("phone-signin-follow-on", FOLLOW_ON_SHEET_MS);
}

/** Whatever device asks next is asked about. */
export function closePhoneSigninFollowOn(): void {
  lastApprovalTs = 0;
}

export const isPhoneSigninFollowOnOpen = (): boolean => Date.now() - lastApprovalTs < PHONE_SIGNIN_FOLLOW_ON_MS;
