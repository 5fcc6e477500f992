import { MatrixError } from "matrix-js-sdk";
import { translate } from "../../text/translate.ts";

/** What the server says about a request that it refused. Its words for its own troubles help nobody: then the fallback. */
export function serverErrorText(error: unknown, fallback: string): string {
  if (!(error instanceof MatrixError) || !error.httpStatus || error.httpStatus >= 500) return fallback;
  // Not every homeserver has the services that this app can use.
  if (error.errcode === "M_UNRECOGNIZED") return translate("shared.errors.notOffered");
  const text: unknown = error.data.error;
  return typeof text === "string" && text ? text : fallback;
}
