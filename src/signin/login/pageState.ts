import { useLocation } from "react-router";
import { isRecord } from "../../app/values/isRecord.ts";

/** What one signed-out page hands to the next. */
interface SigninPageState {
  /** Already typed elsewhere. */
  email: string;
  /** The account has just got its first password. */
  passwordAdded: boolean;
  /** A password is to be added to an account that has none, not replaced. */
  addPassword: boolean;
}

export function useSigninPageState(): SigninPageState {
  const state: unknown = useLocation().state;
  const given = isRecord(state) ? state : {};
  return {
    email: typeof given.email === "string" ? given.email : "",
    passwordAdded: given.passwordAdded === true,
    addPassword: given.add === true,
  };
}
