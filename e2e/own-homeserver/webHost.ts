/*
 * Serves a folder of built files from a local HTTP server and gives it the shape of a front, so
 * that journeys can log and intercept its requests. A request gets the safety headers, then passes
 * the log, and only then reaches the site.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { builtSite } from "../../deployment/front/builtSite.ts";
import { RequestLog } from "../../deployment/front/requestLog.ts";
import { SAFETY_HEADERS } from "../../deployment/front/safetyHeaders.ts";
import type { Front } from "../../deployment/front/startFront.ts";

/** A web host that serves a build's files, and has no homeserver and no services behind it. */
export async function startWebHost(folder: string): Promise<Front> {
  const log = new RequestLog();
  const serveSite = builtSite(folder);
  const server = createServer(async (request, response) => {
    response.setHeaders(SAFETY_HEADERS);
    // Nothing more may be written here once the log has refused a request.
    if (!(await log.admit(request, response))) return;
    if (request.method === "GET" || request.method === "HEAD") await serveSite(request, response);
    else response.writeHead(405).end();
  });
  // With port 0 the system picks a free one, which address() knows only after "listening".
  await once(server.listen(0, "127.0.0.1"), "listening");
  const { port } = server.address() as AddressInfo;
  return {
    port,
    origin: `http://localhost:${port}`,
    requests: log.requests,
    intercept: (interceptor) => log.intercept(interceptor),
    clientErrors: [],
    pushes: [],
    async stop() {
      // close() merely stops new connections; open ones would keep the server alive.
      server.close();
      server.closeAllConnections();
    },
  };
}
