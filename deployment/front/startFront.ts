import type { IncomingMessage, ServerResponse } from "node:http";
import { join, resolve } from "node:path";
import type { HomeserverAccess } from "../homeserver/callHomeserver.ts";
import { type LocalServer, startLocalServer } from "../localServer.ts";
import { type ClientError, ClientErrors } from "../services/clientErrors.ts";
import { deploymentServices, type ServiceSettings } from "../services/deploymentServices.ts";
import { type Push, PushGateway } from "../services/pushGateway.ts";
import { builtSite } from "./builtSite.ts";
import { CROSS_ORIGIN_HEADERS } from "./crossOrigin.ts";
import { sendLegalPage } from "./legalPage.ts";
import { ownPath } from "./ownPath.ts";
import { proxyRequest } from "./proxyRequest.ts";
import { type Interceptor, type LoggedRequest, RequestLog } from "./requestLog.ts";
import { SAFETY_HEADERS } from "./safetyHeaders.ts";

export interface Front {
  port: number;
  origin: string;
  requests: readonly LoggedRequest[];
  /** Returns the function that takes the interceptor away again. */
  intercept(interceptor: Interceptor): () => void;
  clientErrors: readonly ClientError[];
  /** The notifications for phones whose pushers name this front. */
  pushes: readonly Push[];
  stop(): Promise<void>;
}

/** The built app, or its sources: with hot reload ("dev") or holding still. */
export type Site = { folder: string } | "dev" | "sources";

interface FrontOptions extends ServiceSettings {
  homeserver: HomeserverAccess;
  /** The one to answer at; on any free port without it. */
  at?: LocalServer;
  site: Site;
  /** Keeps the log of client errors. */
  dataFolder?: string;
  /** The address that browsers reach it by, where that is not its own. */
  publicOrigin?: string;
  /**
   * Keeps what tests read: requests, client errors and notifications. Off where real people are served: it holds whole
   * addresses, tokens included, and any stranger could fill the memory with it.
   */
  keepsRecord?: boolean;
}

const REPOSITORY = resolve(import.meta.dirname, "../..");

/**
 * The one address of a deployment: the app, the deployment's own services, and behind them the homeserver. Several may
 * stand before one homeserver.
 */
export async function startFront(options: FrontOptions): Promise<Front> {
  const { homeserver, site, dataFolder, keepsRecord = true } = options;
  const log = new RequestLog();
  const clientErrors = new ClientErrors(keepsRecord, dataFolder && join(dataFolder, "client-errors.log"));
  const pushGateway = new PushGateway(keepsRecord);
  const { server, port, open, stop } = options.at ?? (await startLocalServer());
  // A connection that closes while the client sends its next request on it would look like a broken network.
  server.keepAliveTimeout = 10 * 60_000;

  const { serve: serveSite, close: closeSite } =
    typeof site === "object"
      ? { serve: builtSite(resolve(site.folder)), close: undefined }
      : await (await import("./devSite.ts")).devSite(REPOSITORY, server, site === "sources");

  const origin = `http://localhost:${port}`;
  const publicOrigin = options.publicOrigin ?? origin;
  const services = deploymentServices(homeserver, publicOrigin, clientErrors, pushGateway, options);

  open((request, response) => {
    response.setHeaders(SAFETY_HEADERS);
    const url = ownPath(request.url);
    if (!url) {
      response.writeHead(400).end();
      return;
    }
    // What is handed on is the path that was looked at here.
    request.url = url.pathname + url.search;
    answer(request, response, url.pathname).catch((error: unknown) => {
      // Whoever sent it has gone, and nothing has failed here.
      if (request.destroyed && !request.complete) return;
      console.error(`${request.method} ${url.pathname} failed:`, error);
      if (!response.headersSent) response.writeHead(500, CROSS_ORIGIN_HEADERS);
      response.end();
    });
  });

  async function answer(request: IncomingMessage, response: ServerResponse, pathname: string): Promise<void> {
    if (keepsRecord && !(await log.admit(request, response))) return;
    if (await services(request, response, pathname)) return;
    if (/^\/(_matrix|_synapse\/client)\//.test(pathname)) {
      await proxyRequest(request, response, homeserver, publicOrigin);
    } else if (pathname === "/terms" || pathname === "/privacy") {
      sendLegalPage(response);
    } else if (request.method === "GET" || request.method === "HEAD") {
      await serveSite(request, response);
    } else {
      response.writeHead(405).end();
    }
  }

  return {
    port,
    origin,
    requests: log.requests,
    intercept: (interceptor) => log.intercept(interceptor),
    clientErrors: clientErrors.reports,
    pushes: pushGateway.pushes,
    async stop() {
      await closeSite?.();
      await stop();
    },
  };
}
