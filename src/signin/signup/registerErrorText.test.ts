/*
 * Checks which field and which text registerErrorText gives for server refusals, connection
 * failures and unfinished sign-in demands. The table covers errors with a fixed meaning; the last
 * test covers demands that carry flows but no error code.
 */
import { ConnectionError, MatrixError } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { EMAIL_SEND_TIMEOUT_MESSAGE } from "../../app/session/signIn/emailTimeout.ts";
import { translate } from "../../text/translate.ts";
import { registerErrorText } from "./registerErrorText.ts";

const refusal = (errcode: string, error: string, status = 400) =>
  new MatrixError({ errcode, error }, status, "https://network.example/register");

// Each row holds the error, the expected field and the end of the text key. The two M_FORBIDDEN
// rows show that the words decide there, not the code. The line break in the password row needs
// the pattern's s flag, without which the dot would stop at it.
test.each([
  [new Error(EMAIL_SEND_TIMEOUT_MESSAGE), "email", "emailNotSent"],
  [refusal("M_FORBIDDEN", "Registration has been disabled", 403), undefined, "registrationClosed"],
  [refusal("M_FORBIDDEN", "Not today", 403), undefined, "other"],
  [refusal("M_UNAUTHORIZED", "Invalid registration token", 401), "inviteCode", "badInviteCode"],
  [refusal("M_MISSING_PARAM", "Missing registration token"), "inviteCode", "badInviteCode"],
  [refusal("M_THREEPID_IN_USE", "Email is already in use"), "email", "emailInUse"],
  [refusal("M_THREEPID_DENIED", "Nope", 403), "email", "emailRefused"],
  [refusal("M_USER_IN_USE", "User ID already taken."), "username", "usernameTaken"],
  [refusal("M_INVALID_USERNAME", "User ID can only contain a-z"), "username", "usernameNotAllowed"],
  [refusal("M_LIMIT_EXCEEDED", "Too Many Requests", 429), undefined, "tooManyAttempts"],
  [refusal("M_UNKNOWN", "This password is far\ntoo short"), "password", "weakPassword"],
  [refusal("M_UNKNOWN", "Internal server error", 500), undefined, "other"],
  [new ConnectionError("fetch failed", new TypeError("Load failed")), undefined, "offline"],
  [new TypeError("Load failed"), undefined, "offline"],
] as const)("%s", (error, field, key) => {
  // toEqual treats an undefined field like an absent one, so rows without a field match both forms
  // of result.
  expect(registerErrorText(error)).toEqual({ field, text: translate(`shared.registerErrors.${key}`) });
});

const demand = (stage: string) => new MatrixError({ session: "s", flows: [{ stages: [stage] }] }, 401);

test("a sign-up with a step that isn't known here is no use to try again", () => {
  // No known stage leads on from a captcha, whereas the e-mail stage is known and so falls through
  // to the general text.
  expect(registerErrorText(demand("m.login.recaptcha")).text).toBe(translate("shared.passwordCheck.unsupported"));
  expect(registerErrorText(demand("m.login.email.identity")).text).toBe(translate("shared.registerErrors.other"));
});
