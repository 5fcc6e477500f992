import { useState } from "react";
import { HOMESERVER_BASE_URL } from "../../app/session/homeserver.ts";
import { leftLink } from "../../app/session/signIn/awaitedLink.ts";
import { latestOf } from "../../app/waiting/latest.ts";
import { useLatest } from "../../app/waiting/useLatest.ts";
import { translate } from "../../text/translate.ts";
import type { SigninMethod } from "../login/signinMethods.ts";
import { lookUpSigninMethods } from "../otherDevice/signinService.ts";
import { createAccount } from "./createAccount.ts";
import { isEmailInUse, registerErrorText } from "./registerErrorText.ts";
import {
  cancelSignupEmailStep,
  noteInviteCodeNeeded,
  signupOffersEmail,
  signupOffersToken,
  useSignupEmailStore,
} from "./signupState.ts";
import { askForUsername } from "./usernameFromName.ts";
import { type FieldErrors, type RegisterValues, validateRegisterForm } from "./validateRegisterForm.ts";

type UsernameCheck = "idle" | "checking" | "available";

interface InviteCode {
  text: string;
  accepted: boolean;
  /** Why the server refused it in the end. */
  error?: string;
}

export type SignUp = ReturnType<typeof useSignUp>;

/** Everything typed into the sign-up form, and what came of it. */
export function useSignUp() {
  const [values, setValues] = useState(firstValues);
  const [errors, setErrors] = useState<FieldErrors>({});
  const [formError, setFormError] = useState("");
  const [busy, setBusy] = useState(false);
  const [inviteCode, setInviteCode] = useState<InviteCode>(() => ({ text: "", accepted: Boolean(leftLink("signUp")) }));
  const [usernameCheck, setUsernameCheck] = useState<UsernameCheck>("idle");
  /** The address already has an account, which signs in these ways. */
  const [emailInUse, setEmailInUse] = useState<{ email: string; methods: SigninMethod[] }>();
  const attempts = useLatest();
  const [usernameChecks] = useState(latestOf);

  const setError = (field: keyof RegisterValues, text?: string) => setErrors((known) => ({ ...known, [field]: text }));

  function change(field: keyof RegisterValues, text: string) {
    setValues((known) => ({ ...known, [field]: text }));
    setError(field);
    if (field !== "username") return;
    usernameChecks.drop();
    setUsernameCheck("idle");
  }

  async function checkUsername() {
    const username = values.username.trim();
    if (!username) return;
    if (!/^[a-z0-9._=\-/]+$/i.test(username)) return setError("username", translate("auth.register.usernameChars"));
    const isLatest = usernameChecks.begin();
    setUsernameCheck("checking");
    const answer = await askForUsername(HOMESERVER_BASE_URL, username.toLowerCase()).catch(() => undefined);
    if (!isLatest()) return;
    setUsernameCheck(answer?.free ? "available" : "idle");
    if (answer?.errcode === "M_USER_IN_USE") setError("username", translate("auth.register.usernameTaken"));
    if (answer?.errcode === "M_INVALID_USERNAME") setError("username", translate("auth.register.usernameNotAllowed"));
  }

  async function submit() {
    const emailMode = signupOffersEmail();
    setFormError("");
    const found = validateRegisterForm(values, emailMode);
    setErrors(found);
    if (Object.keys(found).length > 0) return;
    // Only the sign-up that an earlier page began has given its code already.
    if (signupOffersToken() && !inviteCode.text && leftLink("signUp")?.email !== values.email.trim()) {
      return setInviteCode({ text: "", accepted: false });
    }

    const isLatest = attempts.begin();
    setBusy(true);
    try {
      await createAccount({
        username: emailMode ? undefined : values.username.trim(),
        displayName: values.displayName.trim() || undefined,
        password: values.password,
        inviteCode: inviteCode.text || undefined,
        email: emailMode ? values.email.trim() : undefined,
      });
    } catch (failure) {
      if (isLatest()) await explain(failure, emailMode, isLatest);
      else useSignupEmailStore.setState({ failure: registerErrorText(failure).text });
    }
    if (isLatest()) setBusy(false);
  }

  async function explain(failure: unknown, emailMode: boolean, isLatest: () => boolean) {
    if (emailMode && isEmailInUse(failure)) {
      const email = values.email.trim();
      const methods = await lookUpSigninMethods(email);
      if (!isLatest()) return;
      if (methods?.length) return setEmailInUse({ email, methods });
    }
    const { field, text } = registerErrorText(failure);
    if (field === "inviteCode") {
      // Also where the server hadn't told before that it wants one: the question for the code opens with this text.
      noteInviteCodeNeeded();
      setInviteCode((known) => ({ ...known, accepted: false, error: text }));
    } else if (field === "password" || (field === "email" && emailMode)) setError(field, text);
    // There the username is made of the name, and has no field of its own.
    else if (field === "username") setError(emailMode ? "displayName" : "username", text);
    else setFormError(text);
  }

  /** Back to the form as it was filled in, without waiting for the registration to notice. */
  function cancel() {
    cancelSignupEmailStep();
    attempts.drop();
    setBusy(false);
    setEmailInUse(undefined);
  }

  return {
    values,
    errors,
    formError,
    busy,
    usernameCheck,
    inviteCode,
    emailInUse,
    change,
    checkUsername,
    submit,
    cancel,
    acceptInviteCode: (text: string) => setInviteCode({ text, accepted: true }),
  };
}

/** An earlier page may have been dropped while its user read the mail. */
function firstValues(): RegisterValues {
  const left = leftLink("signUp");
  return { email: left?.email ?? "", username: "", displayName: left?.name ?? "", password: "" };
}
