/*
 * Draws the sign-up form from the state in signUp and keeps none of its own: typing goes to
 * signUp.change, leaving the username field to checkUsername, and sending to submit. The answers
 * come back as values, errors, busy and formError. Below a field its error takes precedence, and
 * the username and password fields fall back to a helpful note when they have none.
 */
import type { FormEvent } from "react";
import { AuthAlert } from "../../app/ui/auth/AuthAlert.tsx";
import { AuthButton } from "../../app/ui/auth/AuthButton.tsx";
import { AuthField, type FieldNote } from "../../app/ui/auth/AuthField.tsx";
import { RichText } from "../../text/RichText.tsx";
import { translate } from "../../text/translate.ts";
import { PASSWORD_MIN_LENGTH } from "../fieldRules.ts";
import { TermsLine } from "../frame/TermsLine.tsx";
import { signupOffersEmail } from "./signupState.ts";
import type { SignUp } from "./useSignUp.ts";
import type { RegisterValues } from "./validateRegisterForm.ts";

/**
 * Gives undefined for a missing or empty text, which lets the callers put another note in its
 * place with ??.
 */
const errorNote = (text?: string): FieldNote | undefined => (text ? { tone: "error", text } : undefined);

/** Asks for a username, or for a name and an e-mail address where the server confirms those. */
export function RegisterForm({ signUp }: { signUp: SignUp }) {
  const { values, errors, busy, formError } = signUp;
  // Picks the first field: e-mail address or username, never both. The display name is labelled
  // optional only beside a username.
  const emailMode = signupOffersEmail();

  // The props that every field shares. It is spread first, so that a field can override one of
  // them, as username and password do with note. The test ids differ for displayName: its error is
  // text-register-name-error, its input input-register-displayname.
  const field = (name: keyof RegisterValues) => ({
    id: name,
    disabled: busy,
    value: values[name],
    onChange: (event: { target: HTMLInputElement }) => signUp.change(name, event.target.value),
    note: errorNote(errors[name]),
    noteTestId: `text-register-${name === "displayName" ? "name" : name}-error`,
    "data-testid": `input-register-${name.toLowerCase()}`,
  });

  // The form has noValidate, so the browser stops no empty or malformed field; what is wrong has
  // to come back through signUp.errors.
  function onSubmit(event: FormEvent) {
    event.preventDefault();
    void signUp.submit();
  }

  return (
    <form className="grid gap-4" onSubmit={onSubmit} noValidate>
      {emailMode ? (
        <AuthField
          {...field("email")}
          label={translate("auth.field.email")}
          type="email"
          placeholder={translate("auth.field.emailPlaceholder")}
          autoComplete="email"
          autoCapitalize="none"
          spellCheck={false}
        />
      ) : (
        <AuthField
          {...field("username")}
          label={translate("auth.register.username")}
          placeholder={translate("auth.register.usernamePlaceholder")}
          autoComplete="username"
          autoCapitalize="none"
          spellCheck={false}
          onBlur={() => void signUp.checkUsername()}
          note={errorNote(errors.username) ?? usernameNote(signUp)}
        />
      )}
      <AuthField
        {...field("displayName")}
        label={
          emailMode ? (
            translate("auth.register.name")
          ) : (
            <RichText
              textKey="auth.register.displayNameOptional"
              tags={{ muted: <span className="font-normal text-faint" /> }}
            />
          )
        }
        placeholder={translate("auth.register.namePlaceholder")}
        autoComplete="name"
      />
      <AuthField
        {...field("password")}
        label={translate("auth.field.password")}
        type="password"
        revealable
        placeholder={translate("auth.field.passwordHint")}
        autoComplete="new-password"
        note={errorNote(errors.password) ?? passwordNote(values.password)}
      />
      {formError && <AuthAlert testId="text-register-error">{formError}</AuthAlert>}
      <AuthButton type="submit" busy={busy} data-testid="button-register-submit">
        {translate(busy ? "auth.register.creating" : "auth.register.create")}
      </AuthButton>
      <p className="text-center type-note text-faint" data-testid="text-agree-terms">
        <TermsLine textKey="auth.register.agreeTerms" />
      </p>
    </form>
  );
}

/**
 * Shown when the username has no error. Any state other than checking and idle falls through to
 * the "ok" note, so a new state that isn't good news needs a branch of its own.
 */
function usernameNote({ usernameCheck, values }: SignUp): FieldNote {
  if (usernameCheck === "checking") return { tone: "hint", text: translate("auth.checking") };
  if (usernameCheck === "idle") return { tone: "hint", text: translate("auth.register.idPermanent") };
  // Previews the id in its normalised form: " Anna " shows as "anna". The typed value itself stays
  // untouched.
  const username = values.username.trim().toLowerCase();
  const id = <span className="font-code" />;
  return { tone: "ok", text: <RichText textKey="auth.register.yourIdWillBe" tags={{ id }} values={{ username }} /> };
}

/**
 * An empty field gets no note, which leaves the placeholder to give the same hint. After that the
 * text stays the same and the tone alone changes: one character short of PASSWORD_MIN_LENGTH is
 * still a hint, exactly that length is ok.
 */
function passwordNote(password: string): FieldNote | undefined {
  if (!password) return undefined;
  return { tone: password.length < PASSWORD_MIN_LENGTH ? "hint" : "ok", text: translate("auth.field.passwordHint") };
}
