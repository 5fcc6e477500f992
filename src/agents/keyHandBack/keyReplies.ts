import type { MatrixEvent } from "matrix-js-sdk";
import { isRecord } from "../../app/values/isRecord.ts";

type Content = Record<string, unknown>;

/** Secrets of an agent's stand in its room since it was set up. This is what it asks for them with. */
interface KeyReplyRule {
  replyType: KeyReplyType;
  isWhole(request: Content): boolean;
  /** What to send again of an earlier reply; nothing when that isn't what was asked for. */
  pick(reply: Content, request: Content): Content | undefined;
}

type KeyReplyType = "com.wyndlark.agent_backup_key" | "com.wyndlark.agent_signing_keys";

declare module "matrix-js-sdk/lib/@types/event.js" {
  interface TimelineEvents extends Record<KeyReplyType, Content> {}
}

/** By the type of the request. */
const KEY_HANDBACK_REPLIES: ReadonlyMap<string, KeyReplyRule> = new Map<string, KeyReplyRule>([
  [
    "com.wyndlark.agent_backup_key_request",
    {
      replyType: "com.wyndlark.agent_backup_key",
      isWhole: ({ version }) => typeof version === "string" && version !== "",
      pick: ({ version, key }, request) =>
        version === request.version && typeof key === "string" ? { version, key } : undefined,
    },
  ],
  [
    "com.wyndlark.agent_signing_keys_request",
    {
      replyType: "com.wyndlark.agent_signing_keys",
      isWhole: () => true,
      pick: ({ bundle }) => (isRecord(bundle) ? { bundle } : undefined),
    },
  ],
]);

export function isKeyRequest(event: MatrixEvent): boolean {
  return KEY_HANDBACK_REPLIES.get(event.getType())?.isWhole(event.getContent()) ?? false;
}

export interface KeyReply {
  type: KeyReplyType;
  content: Content;
  sentAt: number;
}

/** The first of these events, given newest first, that answers a request and comes from one of the senders. */
export function findEarlierKeyReply(
  events: Iterable<MatrixEvent>,
  senders: readonly string[],
  request: MatrixEvent,
): KeyReply | undefined {
  const rule = KEY_HANDBACK_REPLIES.get(request.getType());
  for (const event of rule ? events : []) {
    if (event.getType() !== rule?.replyType || !senders.includes(event.getSender() ?? "")) continue;
    const content = rule.pick(event.getContent(), request.getContent());
    if (content) return { type: rule.replyType, content, sentAt: event.getTs() };
  }
  return undefined;
}
