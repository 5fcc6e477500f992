import { once } from "node:events";
import { request } from "node:http";
import { connect } from "node:net";
import { relative } from "node:path";
import { text } from "node:stream/consumers";
import { hasErrorCode } from "../hasErrorCode.ts";
import { PatientAgent } from "./PatientAgent.ts";

const patientAgent = new PatientAgent();

/** What is needed to talk to a homeserver. */
export interface HomeserverAddress {
  /** Where clients reach it. */
  url: string;
  /** The socket file that it listens on. Without one, requests go to the address. */
  socketFile?: string;
}

interface Question {
  method?: string;
  headers?: Record<string, string>;
  body?: string;
}

/**
 * Where Node's requests to a homeserver go. Each has a connection of its own: a kept one could close in the very moment of
 * its next use.
 */
export function lineTo({ url, socketFile }: HomeserverAddress) {
  if (socketFile) return { socketPath: shortPath(socketFile), agent: patientAgent };
  const { hostname, port } = new URL(url);
  return { host: hostname, port, agent: false as const };
}

/** One request with a short answer. Fails when the homeserver can't be reached. */
export async function ask(
  homeserver: HomeserverAddress,
  path: string,
  { method = "GET", headers = {}, body }: Question = {},
): Promise<{ status: number; content: string }> {
  // Synapse wants to know each caller's address, which a socket file doesn't tell.
  const own = {
    "X-Forwarded-For": "127.0.0.1",
    ...(body !== undefined && { "Content-Length": Buffer.byteLength(body) }),
  };
  const { promise, resolve, reject } = Promise.withResolvers<{ status: number; content: string }>();
  request({ ...lineTo(homeserver), path, method, headers: { ...headers, ...own } })
    .on("error", reject)
    .on("response", (answer) => {
      text(answer).then((content) => resolve({ status: answer.statusCode ?? 0, content }), reject);
    })
    .end(body);
  return await promise;
}

/** Whether somebody listens on a socket file. Behind one that is left over from a crash there is nobody. */
export async function isListening(socketFile: string): Promise<boolean> {
  const socket = connect(shortPath(socketFile));
  try {
    await once(socket, "connect");
    return true;
  } catch (error) {
    // So many wait there already.
    return hasErrorCode(error, "EAGAIN");
  } finally {
    socket.destroy();
  }
}

/** The system takes paths of up to a hundred bytes or so, and a data folder can lie deep. */
function shortPath(file: string): string {
  const fromHere = relative(process.cwd(), file);
  return fromHere.length < file.length ? fromHere : file;
}
