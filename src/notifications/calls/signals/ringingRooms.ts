import { type MatrixClient, Method } from "matrix-js-sdk";
import { isRecord } from "../../../app/values/isRecord.ts";
import { CALL_RINGING_KEY } from "../../../model/calls/callEvents.ts";

/** The rooms in which a call that this device places rings, each with that call's ID. */
export const ringingCallRooms = new Map<string, string>();

const ENCRYPTED_SEND = /^\/rooms\/([^/]+)\/send\/m\.room\.encrypted\/[^/]+$/;

/**
 * What goes encrypted into a room in which a call rings says so in the clear, so that the call's own events don't
 * notify as messages.
 */
export function patchRingingMarker(client: MatrixClient): void {
  const request = client.http.authedRequest.bind(client.http);
  client.http.authedRequest = <Answer>(...args: Parameters<typeof request>): Promise<Answer> => {
    const [method, path, query, body, ...rest] = args;
    const [, roomId] = (method === Method.Put && isRecord(body) && ENCRYPTED_SEND.exec(path)) || [];
    if (!roomId || !ringingCallRooms.has(decodeURIComponent(roomId))) return request<Answer>(...args);
    return request<Answer>(method, path, query, { ...(body as object), [CALL_RINGING_KEY]: "ringing" }, ...rest);
  };
}
