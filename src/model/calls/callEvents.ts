/*
 * What calls leave on the wire. The two event types are also the IDs of the push rules that make them ring.
 */

/** Sent into the room when this device places a call. */
export const CALL_RING_EVENT_TYPE = "im.wyndlark.call.ring";
/** Sent into the room when such a call ends. */
export const CALL_END_EVENT_TYPE = "im.wyndlark.call.end";

/** Stands in clear beside the encrypted events of a room in which this device is placing a call, with the value "ringing". */
export const CALL_RINGING_KEY = "wyndlark_call";
/** The push rule that keeps the events with that key from notifying as messages. */
export const CALL_QUIET_RULE_ID = "im.wyndlark.call.quiet";

export const CALL_RING_LIFETIME_MS = 60_000;
