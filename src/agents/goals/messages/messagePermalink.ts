import { PERMALINK_HOST } from "../../../app/links/parseUrl.ts";
import { escapeRegExp } from "../../../app/values/escapeRegExp.ts";

const START = `https://${PERMALINK_HOST}/#/`;

/** The address of a message that every Matrix client knows. */
export function messagePermalink(roomId: string, eventId: string): string {
  return `${START}${encodeURIComponent(roomId)}/${encodeURIComponent(eventId)}`;
}

/** Links are in ASCII: where no blanks part the words, the sentence goes on right behind one. */
const UNTIL_QUERY = "(?:(?![?)])[!-~])*";
const UNTIL_BRACKET = "(?:(?!\\))[!-~])*";
/** A link ends before the mark that ends its sentence. */
const END = "(?![?).,;:!'\"])[!-~]";

/** Finds them in a text, with the room and the event as its groups. */
export const MESSAGE_PERMALINK_PATTERN = new RegExp(
  `${escapeRegExp(START)}([^/\\s]+)/(${UNTIL_QUERY}${END})(?:\\?${UNTIL_BRACKET}${END})?`,
  "g",
);

/** The event that a match speaks of, when it lies in this room. */
export function permalinkEventId([, room = "", event = ""]: RegExpExecArray, roomId: string): string | undefined {
  const eventId = decoded(event);
  return decoded(room) === roomId && eventId.startsWith("$") ? eventId : undefined;
}

function decoded(part: string): string {
  try {
    return decodeURIComponent(part);
  } catch {
    return part;
  }
}
