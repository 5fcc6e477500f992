/*
 * Puts the link to the terms into a translated sentence; it opens a new tab, so the sign-in page
 * stays.
 */
import { TERMS_OF_USE_URL } from "../../app/links/legalPages.ts";
import { RichText } from "../../text/RichText.tsx";

export function TermsLine({ textKey }: { textKey: "auth.login.agreeTerms" | "auth.register.agreeTerms" }) {
  const terms = <a href={TERMS_OF_USE_URL} target="_blank" rel="noopener noreferrer" className="font-medium" />;
  return <RichText textKey={textKey} tags={{ terms }} />;
}
