/*
 * Chinese wording for reporting a chat or a person, typed against the English texts.
 */
import type { safety as english } from "../en/safety.ts";
import type { SameKeys } from "../sameKeys.ts";

/**
 * The 10 in both sentAlong texts is plain wording, not a placeholder.
 */
export const safety: SameKeys<typeof english> = {
  failed: "举报发送失败，请重试。",
  reason: "原因",
  reasons: {
    spam: "垃圾信息或诈骗",
    harassment: "骚扰或仇恨言论",
    sexual: "色情内容",
    violence: "暴力或自残",
    other: "其他原因",
  },
  sentAlong: {
    chat: "举报会附上这个聊天最近的 10 条消息，包括所有人发的。服务器的管理者可以读到这些内容。",
    person: "举报会附上对方最近的消息，最多 10 条。服务器的管理者可以读到这些内容。",
  },
  cancel: "取消",
  report: "举报",
};
