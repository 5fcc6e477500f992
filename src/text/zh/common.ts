/*
 * Holds the Chinese counterparts of the shared texts, with a list separator that needs no space
 * after it.
 */
import type { common as english } from "../en/common.ts";
import type { SameKeys } from "../sameKeys.ts";

export const common: SameKeys<typeof english> = {
  fillThisField: "请填写此字段。",
  tryAgain: "重试",
  listSeparator: "、",
  savedMeanwhile: {
    photoNotice: "在你选择照片之后，这张照片已在别处更改。现在是：",
    takePhoto: "使用这张照片",
    notice: "你开始编写后，这段文字已在别处更改。现在的内容是：",
    empty: "无：内容已被清空。",
    take: "使用这段文字",
    keep: "保留我的",
  },
};
