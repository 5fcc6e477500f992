import { Method } from "matrix-js-sdk";
import type { RequestStep } from "../../../app/client/outgoingSteps.ts";
import { isRecord } from "../../../app/values/isRecord.ts";
import { CALL_RINGING_KEY } from "../../../model/calls/callEvents.ts";

/** The rooms in which a call that this device places rings, each with that call's ID. */
export const ringingCallRooms = new Map<string, string>();

const ENCRYPTED_SEND = /^\/rooms\/([^/]+)\/send\/m\.room\.encrypted\/[^/]+$/;

/**
 * What goes encrypted into a room in which a call rings says so in the clear, so that the call's own events don't
 * notify as messages.
 */
export const markRingingCalls: RequestStep =
  (_client, pass) =>
  (...args) => {
    const [method, path, query, body, ...rest] = args;
    const [, roomId] = (method === Method.Put && isRecord(body) && ENCRYPTED_SEND.exec(path)) || [];
    if (!roomId || !ringingCallRooms.has(decodeURIComponent(roomId))) return pass(...args);
    return pass(method, path, query, { ...(body as object), [CALL_RINGING_KEY]: "ringing" }, ...rest);
  };
