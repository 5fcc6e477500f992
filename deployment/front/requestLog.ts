import type { IncomingMessage, ServerResponse } from "node:http";
import { setTimeout as sleep } from "node:timers/promises";

export interface LoggedRequest {
  method: string;
  /** With its query. */
  path: string;
  startedAt: number;
  /** Absent while the answer is under way and when none came. */
  status?: number;
  /** How long the answer took, down to its last byte. */
  milliseconds?: number;
}

/** An answer made up by a test; without a status the request goes on its way after the delay. */
export interface Fault {
  status?: number;
  headers?: Record<string, string>;
  body?: string | object;
  delayMs?: number;
}

/**
 * Looks at a request and lets it pass (nothing), answers in the server's place, or breaks the connection: "drop"
 * before the request reaches the server, "lose" after the server has acted on it. It may wait before it decides.
 */
export type Interceptor = (request: LoggedRequest) => Verdict | Promise<Verdict>;
type Verdict = Fault | "drop" | "lose" | undefined;

/** More than all journeys of a run make together: those that count theirs would miss the ones dropped meanwhile. */
const KEPT_REQUESTS = 200_000;

/** Notes every request and lets tests step in. */
export class RequestLog {
  readonly requests: LoggedRequest[] = [];
  private readonly interceptors = new Set<Interceptor>();

  /** Returns the function that takes the interceptor away again. */
  intercept(interceptor: Interceptor): () => void {
    this.interceptors.add(interceptor);
    return () => void this.interceptors.delete(interceptor);
  }

  /** True when the request is to be answered as usual. */
  async admit(request: IncomingMessage, response: ServerResponse): Promise<boolean> {
    const entry = this.note(request, response);
    for (const interceptor of this.interceptors) {
      const verdict = await interceptor(entry);
      if (verdict === undefined) continue;
      if (verdict === "drop") {
        request.socket.destroy();
        return false;
      }
      if (verdict === "lose") {
        loseAnswer(response);
        return true;
      }
      if (verdict.delayMs) await sleep(verdict.delayMs);
      if (verdict.status === undefined) continue;
      const isText = typeof verdict.body === "string";
      response.writeHead(verdict.status, {
        "Access-Control-Allow-Origin": "*",
        "Content-Type": isText ? "text/plain" : "application/json",
        ...verdict.headers,
      });
      response.end(isText ? verdict.body : JSON.stringify(verdict.body ?? {}));
      return false;
    }
    return true;
  }

  private note(request: IncomingMessage, response: ServerResponse): LoggedRequest {
    const entry: LoggedRequest = {
      method: request.method ?? "GET",
      path: request.url ?? "/",
      startedAt: Date.now(),
    };
    this.requests.push(entry);
    if (this.requests.length > KEPT_REQUESTS) this.requests.splice(0, KEPT_REQUESTS / 2);
    response.on("close", () => {
      if (response.writableFinished) entry.status = response.statusCode;
      entry.milliseconds = Date.now() - entry.startedAt;
    });
    return entry;
  }
}

/** Breaks the connection in the moment when the answer would begin. */
function loseAnswer(response: ServerResponse): void {
  response.writeHead = () => response.destroy();
}
