import { translate } from "./translate.ts";

/** The short form of several people's names, "You" first: "You, Ann and 2 others". */
export function formatNameList(names: readonly string[]): string {
  const you = translate("widgets.system.you");
  const unique = [...new Set(names)];
  const ordered = unique.includes(you) ? [you, ...unique.filter((name) => name !== you)] : unique;
  const [first = "", second = ""] = ordered;
  if (ordered.length <= 1) return first;
  if (ordered.length <= 3) {
    return translate("widgets.system.namesAnd", {
      names: joinNames(ordered.slice(0, -1)),
      last: ordered.at(-1) ?? "",
    });
  }
  return translate("widgets.system.namesAndOthers", { first, second, count: ordered.length - 2 });
}

/** Joins names, titles or file names the way a sentence of the app's language does. */
export function joinNames(names: readonly string[]): string {
  return names.join(translate("common.listSeparator"));
}
