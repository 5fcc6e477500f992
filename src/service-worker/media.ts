import { HOMESERVER_BASE_URL } from "../app/session/homeserver.ts";
import { askForAccessToken, fetchConfig } from "./accessToken.ts";
import { respondToRange } from "./ranges.ts";
import { worker } from "./scope.ts";

/** The media addresses of the current and of older versions of the protocol. */
const MEDIA_PATH = /\/_matrix\/(?:client\/v[13]\/media|media\/v3)\/(download|thumbnail)/;

/**
 * The address to fetch for a request of the homeserver's media; nothing for every other request.
 * Only the path counts: the token must not be drawn onto another address by its query.
 */
export function authenticatedMediaUrl(requested: string, homeserver = HOMESERVER_BASE_URL): string | undefined {
  const url = new URL(requested);
  if (url.origin !== new URL(homeserver).origin || !MEDIA_PATH.test(url.pathname)) return undefined;
  url.pathname = url.pathname.replace(MEDIA_PATH, "/_matrix/client/v1/media/$1");
  return url.href;
}

/** Fetches media for a page as its user: the browser itself sends no token for pictures and videos. */
export async function answerMedia(url: string, request: Request, clientId: string): Promise<Response> {
  const client = clientId ? await worker.clients.get(clientId) : undefined;
  const token = client && (await askForAccessToken(client));
  const range = request.headers.get("range");
  const part = range ? await respondToRange(url, range, token) : undefined;
  return part ?? fetch(url, fetchConfig(token));
}
