import type { IncomingMessage, ServerResponse } from "node:http";
import { isRecord } from "../../src/app/values/isRecord.ts";
import { readBody } from "../front/readBody.ts";
import { sendJson } from "../front/sendJson.ts";
import { readJson } from "./answerStep.ts";

/** Homeservers send notifications to no other path. */
export const PUSH_PATH = "/_matrix/push/v1/notify";

/** What the homeserver would have a phone show. An unread count comes without an event. */
export interface Push {
  event_id?: string;
  room_id?: string;
  type?: string;
  sender?: string;
  content?: Record<string, unknown>;
  devices: { app_id?: string; pushkey?: string; data?: Record<string, unknown>; tweaks?: Record<string, unknown> }[];
}

const PUSH_LIMIT = 128 * 1024;

/** Takes the homeserver's notifications in place of the services that would carry them to phones. */
export class PushGateway {
  /** Oldest first; none without a record. */
  readonly pushes: Push[] = [];
  private readonly keepsRecord: boolean;

  constructor(keepsRecord: boolean) {
    this.keepsRecord = keepsRecord;
  }

  async receive(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const sent = readJson(await readBody(request, PUSH_LIMIT))?.notification;
    if (!isRecord(sent) || !Array.isArray(sent.devices)) {
      sendJson(response, 400, { errcode: "M_BAD_JSON", error: "The request holds no notification." });
      return;
    }
    if (this.keepsRecord) this.pushes.push({ ...sent, devices: sent.devices.filter(isRecord) });
    sendJson(response, 200, { rejected: [] });
  }
}
