import { AuthAlert } from "../../app/ui/auth/AuthAlert.tsx";
import { useSignupEmailStore } from "./signupState.ts";

/** Why a sign-up came to nothing whose form the user had left. */
export function SignupFailure() {
  const failure = useSignupEmailStore((state) => state.failure);
  return failure && <AuthAlert testId="text-sign-up-failure">{failure}</AuthAlert>;
}
