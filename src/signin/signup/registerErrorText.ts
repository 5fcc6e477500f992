import { readRefusal } from "../../app/errors/readRefusal.ts";
import { readAuthDemand } from "../../app/session/passwordCheck/authDemand.ts";
import { EMAIL_SEND_TIMEOUT_MESSAGE } from "../../app/session/signIn/emailTimeout.ts";
import { nextStage } from "../../app/session/signIn/register.ts";
import type { TextKey } from "../../text/catalogue.ts";
import { translate } from "../../text/translate.ts";
import { isOffline } from "../login/loginErrors.ts";

/** What the failure is about; without it the form as a whole failed. */
type RegisterErrorField = "email" | "inviteCode" | "username" | "password";

interface Failure {
  field?: RegisterErrorField;
  text: TextKey;
  /** Matches the server's error code or its words. */
  pattern: RegExp;
}

const EMAIL_IN_USE: TextKey = "shared.registerErrors.emailInUse";

/** The first that matches counts. */
const FAILURES: Failure[] = [
  { text: "shared.registerErrors.registrationClosed", pattern: /registration (has been|is) disabled/i },
  { field: "inviteCode", text: "shared.registerErrors.badInviteCode", pattern: /registration token|M_UNAUTHORIZED/i },
  { field: "email", text: EMAIL_IN_USE, pattern: /M_THREEPID_IN_USE|already in use/i },
  {
    field: "email",
    text: "shared.registerErrors.emailRefused",
    pattern: /M_THREEPID_DENIED|M_THREEPID_AUTH_FAILED|M_INVALID_EMAIL/i,
  },
  {
    field: "username",
    text: "shared.registerErrors.usernameTaken",
    pattern: /M_USER_IN_USE|User ID already taken/i,
  },
  { text: "shared.registerErrors.tooManyAttempts", pattern: /M_LIMIT_EXCEEDED|Too many requests/i },
  {
    field: "username",
    text: "shared.registerErrors.usernameNotAllowed",
    pattern: /M_EXCLUSIVE|M_INVALID_USERNAME|User ID may not be|users may not/i,
  },
  {
    field: "password",
    text: "shared.registerErrors.weakPassword",
    pattern: /password.*(weak|too short)|M_WEAK_PASSWORD/is,
  },
];

/** Why an account could not be created, in the user's words. */
export function registerErrorText(error: unknown): { field?: RegisterErrorField; text: string } {
  if (error instanceof Error && error.message === EMAIL_SEND_TIMEOUT_MESSAGE) {
    return { field: "email", text: translate("shared.registerErrors.emailNotSent") };
  }
  const { flows, completed = [], errcode } = readAuthDemand(error) ?? {};
  // Every way to an account has a step that isn't known here, such as a captcha.
  if (flows && !errcode && !nextStage(flows, completed, false)) {
    return { text: translate("shared.passwordCheck.unsupported") };
  }
  const failure = findFailure(error);
  if (failure) return { field: failure.field, text: translate(failure.text) };
  return { text: translate(isUnanswered(error) ? "shared.registerErrors.offline" : "shared.registerErrors.other") };
}

export const isEmailInUse = (error: unknown): boolean => findFailure(error)?.text === EMAIL_IN_USE;

function findFailure(error: unknown): Failure | undefined {
  const said = wordsOf(error);
  return FAILURES.find(({ pattern }) => pattern.test(said));
}

/** The code and the server's own words. An SDK error's message has the request's address too, which may say anything. */
function wordsOf(error: unknown): string {
  const { errcode, data } = readRefusal(error);
  if (data) return `${errcode} ${String(data.error)}`;
  return String(error instanceof Error ? error.message : error);
}

function isUnanswered(error: unknown): boolean {
  if (readRefusal(error).status) return false;
  return isOffline(error) || /network|fetch|timeout|connection/i.test(wordsOf(error));
}
