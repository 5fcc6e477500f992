import { Agent, type ClientRequestArgs } from "node:http";
import { connect, type Socket } from "node:net";
import { hasErrorCode } from "../hasErrorCode.ts";

const TRY_AGAIN_MS = 20;

/**
 * For requests to a socket file. Where a busy port lets people wait, a socket file turns them away once fifty or so do:
 * then nothing has been sent yet, and the next try comes through.
 */
export class PatientAgent extends Agent {
  override createConnection(
    options: ClientRequestArgs,
    callback?: (error: Error | null, socket: Socket) => void,
  ): undefined {
    const socket = connect({ path: String(options.socketPath) });
    const fail = (error: Error) => {
      if (hasErrorCode(error, "EAGAIN")) setTimeout(() => this.createConnection(options, callback), TRY_AGAIN_MS);
      else callback?.(error, socket);
    };
    socket.once("error", fail).once("connect", () => {
      socket.off("error", fail);
      callback?.(null, socket);
    });
  }
}
