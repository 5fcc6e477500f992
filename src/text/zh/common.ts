import type { common as english } from "../en/common.ts";
import type { SameKeys } from "../sameKeys.ts";

export const common: SameKeys<typeof english> = {
  fillThisField: "请填写此字段。",
  tryAgain: "重试",
  listSeparator: "、",
};
