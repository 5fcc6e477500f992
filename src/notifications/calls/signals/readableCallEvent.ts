import { SDPStreamMetadataKey } from "matrix-js-sdk/lib/webrtc/callEventTypes.js";
import { isRecord } from "../../../app/values/isRecord.ts";

/**
 * Whether the SDK can be given such a content. What it says of its streams is laid over objects of the SDK's own, down
 * into the page's built-in functions where it names them.
 */
export function isReadableCallEvent(content: Record<string, unknown>): boolean {
  const { offer, answer, lifetime, candidates, reason } = content;
  if (offer && typeof lifetime !== "number") return false;
  if (candidates && !(Array.isArray(candidates) && candidates.every(isRecord))) return false;
  if (reason && typeof reason !== "string") return false;
  const streams: unknown = SDPStreamMetadataKey.findIn(content);
  if (!streams) return true;
  return (
    isRecord(streams) && isPlain(streams) && [offer, answer].flatMap(streamsOf).every((id) => isRecord(streams[id]))
  );
}

/** At no depth does anything have the name of what every object has. */
function isPlain(value: unknown): boolean {
  if (typeof value !== "object" || value === null) return true;
  if (Array.isArray(value)) return false;
  return Object.entries(value).every(([key, one]) => !(key in Object.prototype) && isPlain(one));
}

/** The SDK fails on a stream that it is told nothing of. */
function streamsOf(description: unknown): string[] {
  const sdp = isRecord(description) ? description.sdp : undefined;
  if (typeof sdp !== "string") return [];
  return [...sdp.matchAll(/msid:(\S+)/g)].map(([, id = ""]) => id).filter((id) => id !== "-");
}
