import { translate } from "../../text/translate.ts";

/** A failure in its own words, which developers want to see. */
export function failureMessage(error: unknown): string {
  return (error instanceof Error && error.message) || translate("settings.developer.unknownError");
}
