import { type RoomNameState, RoomNameType } from "matrix-js-sdk";
import { translate } from "../../text/translate.ts";

/** The name of a room that nobody has named, in the app's language; nothing for one that has a name. */
export function nameRoom(_roomId: string, state: RoomNameState): string | null {
  if (state.type === RoomNameType.Actual) return null;
  if (state.type === RoomNameType.Generated) return nameByMembers(state.names, state.count - 1);
  return state.oldName
    ? translate("shared.roomNames.emptyWas", { name: state.oldName })
    : translate("shared.roomNames.empty");
}

/** The names are those of the first few; `others` are all besides the first. */
function nameByMembers(names: readonly string[], others: number): string {
  const [first, second] = names;
  if (!first) return translate("shared.roomNames.empty");
  if (names.length === 1 && others <= 1) return first;
  if (second && names.length === 2 && others <= 2) return translate("shared.roomNames.and", { first, second });
  return translate("shared.roomNames.others", { first, count: others });
}
