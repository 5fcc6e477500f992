/*
 * Chinese wording for sending shared files on to a chat, from search to outcome.
 */
import type { share as english } from "../en/share.ts";
import type { SameKeys } from "../sameKeys.ts";

/**
 * Names in double braces are filled in by key, so keep them untranslated: count 3 turns andMore
 * into "还有 3 个文件".
 */
export const share: SameKeys<typeof english> = {
  andMore: "还有 {{count}} 个文件",
  unreadable: "无法读取 {{names}}。请先保存到手机，再重新分享。",
  notSent: "尚未发送：已放在{{name}}的输入框中",
  sentTo: "已发送给{{name}}",
  open: "打开",
  title: "发送给",
  close: "关闭",
  search: "搜索聊天",
  searchLabel: "搜索要发送到的聊天",
  noMatches: "没有匹配的聊天",
  loading: "正在加载聊天…",
  sendToName: "发送给{{name}}",
  note: "添加留言",
  noteLabel: "一起发送的留言",
  cancel: "取消",
  send: "发送",
};
