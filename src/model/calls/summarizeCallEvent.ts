import { type LucideIcon, Phone, PhoneMissed, PhoneOff, Video, VideoOff } from "lucide-react";
import { formatSeconds } from "../../app/values/formatSeconds.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { translate } from "../../text/translate.ts";
import { CALL_RING_LIFETIME_MS } from "./callEvents.ts";

/** All events of one call as one: the type of its latest step, and the contents laid over each other. */
interface CallRow {
  type: string;
  content: Readonly<Record<string, unknown>>;
  isOwn: boolean;
  timestamp: number;
}

interface CallSummary {
  icon: LucideIcon;
  label: string;
  duration?: string;
  missed: boolean;
}

type Outcome = "call" | "calling" | "missed" | "unanswered" | "failed" | "declined" | "cancelled";

export const CALL_FAILURE_REASONS: ReadonlySet<unknown> = new Set([
  "ice_failed",
  "ice_timeout",
  "user_media_failed",
  "unknown_error",
]);

export function summarizeCallEvent(call: CallRow, now = Date.now()): CallSummary {
  const outcome = outcomeOf(call, now);
  if (!outcome) return { icon: Phone, label: translate("widgets.calls.call"), missed: false };
  const video = isVideoCall(call.content, call.type);
  const { duration } = call.content;
  const talked = outcome === "call" && call.type === "m.call.hangup";
  const seconds = talked && typeof duration === "number" ? Math.round(duration / 1000) : 0;
  return {
    icon: iconOf(outcome, video),
    label: translate(`widgets.calls.${video ? "video" : "voice"}.${outcome}`),
    duration: seconds > 0 ? formatCallDuration(seconds) : undefined,
    missed: outcome === "missed",
  };
}

export function isVideoCall(content: CallRow["content"], eventType: string): boolean {
  const type = typeof content.type === "string" && content.type ? content.type : eventType;
  const sdp = isRecord(content.offer) ? content.offer.sdp : undefined;
  return type.includes("video") || (typeof sdp === "string" && sdp.includes("m=video")) || content.version === 1;
}

function outcomeOf({ type, content, isOwn, timestamp }: CallRow, now: number): Outcome | undefined {
  const notAnswered = isOwn ? "unanswered" : "missed";
  switch (type) {
    case "m.call.hangup":
      if (CALL_FAILURE_REASONS.has(content.reason)) return "failed";
      if (content._answered || content._answerTimestamp || content.duration) return "call";
      if (content.reason === "user_busy") return "declined";
      if (content.reason === "invite_timeout") return notAnswered;
      return isOwn ? "cancelled" : "missed";
    case "m.call.reject":
      return "declined";
    case "m.call.invite": {
      const lifetime = typeof content.lifetime === "number" ? content.lifetime : CALL_RING_LIFETIME_MS;
      return now - timestamp > lifetime ? notAnswered : "calling";
    }
    case "m.call.answer":
      return "call";
    default:
      return undefined;
  }
}

function iconOf(outcome: Outcome, video: boolean): LucideIcon {
  if (outcome === "call" || outcome === "calling") return video ? Video : Phone;
  if (video) return VideoOff;
  return outcome === "missed" ? PhoneMissed : PhoneOff;
}

/** Minutes and seconds; an hour is "60:00". */
export const formatCallDuration = formatSeconds;
