import { SDPStreamMetadataKey } from "matrix-js-sdk/lib/webrtc/callEventTypes.js";
import { isRecord } from "../../../app/values/isRecord.ts";

/**
 * Whether the SDK can be given such a content. What it says of its streams is laid over objects of the SDK's own, down
 * into the page's built-in functions where it names them.
 */
export function isReadableCallEvent(content: Record<string, unknown>): boolean {
  const { offer, answer, candidates, reason } = content;
  if (reason && typeof reason !== "string") return false;
  if (candidates && !(Array.isArray(candidates) && candidates.every(isRecord))) return false;
  const streams: unknown = SDPStreamMetadataKey.findIn(content);
  if (!streams) return true;
  if (
    !isPlain(streams) ||
    !Object.values(streams).every((about) => isPlain(about) && !Object.values(about).some(isObject))
  )
    return false;
  return [offer, answer].flatMap(streamsOf).every((id) => id in streams);
}

const isObject = (value: unknown): boolean => typeof value === "object" && value !== null;

/** A record in which nothing has the name of what every object has. */
const isPlain = (value: unknown): value is Record<string, unknown> =>
  isRecord(value) && !Object.keys(value).some((key) => key in Object.prototype);

/** The SDK fails on a stream that it is told nothing of. */
function streamsOf(description: unknown): string[] {
  const sdp = isRecord(description) ? description.sdp : undefined;
  if (typeof sdp !== "string") return [];
  return [...sdp.matchAll(/msid:(\S+)/g)].map(([, id = ""]) => id).filter((id) => id !== "-");
}
