/*
 * Checks the sign-up form before anything is sent and returns one translated message for each
 * field at fault. The mode decides which fields count: with e-mail, the display name and address;
 * without it, the username. The password is checked in both.
 */
import { translate } from "../../text/translate.ts";
import { isEmailAddress, PASSWORD_MIN_LENGTH } from "../fieldRules.ts";

export interface RegisterValues {
  email: string;
  username: string;
  displayName: string;
  password: string;
}

export type FieldErrors = Partial<Record<keyof RegisterValues, string>>;

/** What the user has to mend before an account can be asked for. */
export function validateRegisterForm(values: RegisterValues, emailMode: boolean): FieldErrors {
  // A valid field must stay absent, not be set to undefined: submit() counts the keys, and a
  // single one stops the sign-up.
  const errors: FieldErrors = {};
  if (!emailMode && !values.username.trim()) errors.username = translate("auth.register.usernameRequired");
  if (emailMode && !values.displayName.trim()) errors.displayName = translate("auth.register.nameRequired");
  // Not trimmed, unlike the names: spaces are part of a password and count towards its length.
  if (!values.password) errors.password = translate("auth.field.passwordRequired");
  else if (values.password.length < PASSWORD_MIN_LENGTH) errors.password = translate("auth.field.passwordTooShort");
  if (emailMode && !isEmailAddress(values.email)) errors.email = translate("auth.field.emailInvalid");
  return errors;
}
