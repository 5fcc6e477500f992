import type { SsoProvider } from "../../app/session/signIn/accountMemory.ts";
import { translate } from "../../text/translate.ts";

/** The ways that an account may sign in with. */
const SIGNIN_METHODS = ["google", "apple", "password"] as const;
export type SigninMethod = (typeof SIGNIN_METHODS)[number];

export const isSigninMethod = (value: unknown): value is SigninMethod =>
  SIGNIN_METHODS.some((method) => method === value);

/** The methods as a phrase: "Google or email and password". */
export function formatSignInMethods(methods: SigninMethod[]): string {
  return methods.map((method) => translate(`auth.used.${method}`)).join(translate("auth.used.or"));
}

export function withoutPasswordMethod(methods: SigninMethod[]): SsoProvider[] {
  return methods.filter((method) => method !== "password");
}
