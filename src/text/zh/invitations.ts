/*
 * Holds the Chinese texts for invitations received and sent. The type checks the keys alone; that
 * placeholders such as {{name}} and {{owner}} match the English ones is left to the catalogue
 * test.
 */
import type { invitations as english } from "../en/invitations.ts";
import type { SameKeys } from "../sameKeys.ts";

export const invitations: SameKeys<typeof english> = {
  title: "邀请",
  gone: "这个邀请已失效。",
  acceptFailed: "接受邀请失败，请重试。",
  declineFailed: "拒绝邀请失败，请重试。",
  emptyTitle: "暂无邀请",
  emptyBody: "有人邀请你聊天或加入群聊时，会显示在这里。",
  forYou: "收到的邀请 · {{count}}",
  joined: "已加入",
  openChat: "打开聊天",
  decline: "拒绝",
  join: "加入",
  accept: "接受",
  sent: "发出的邀请 · {{count}}",
  waiting: "等待中",
  sentHint: "对方接受后，就会出现在通讯录中。",
  group: "群聊 · {{name}}邀请",
  groupFromAgent: "群聊 · {{name}}邀请（{{owner}}）",
  agentWantsToChat: "{{owner}} · 想和你聊天",
  wantsToChat: "想和你聊天",
  wantsToChatId: "想和你聊天 · {{id}}",
};
