export const isMxc = (url: string): boolean => url.startsWith("mxc://");

/** Of the smaller copy that does for a chat. */
export const PREVIEW_SIZE = { width: 800, height: 600 };

/** Where the homeserver serves a media URI to signed-in users; with a width or a height, scaled down to it. */
export function mxcToAuthenticatedUrl(mxc: string, baseUrl: string, width?: number, height?: number): string | null {
  const [server, mediaId] = isMxc(mxc) ? mxc.slice("mxc://".length).split("/") : [];
  // Dots survive the encoding, and would lead the request and its token up the path.
  if (!server || !mediaId || [server, mediaId].some((part) => /^\.\.?$|\p{Surrogate}/u.test(part))) {
    console.warn("[MXC] Invalid MXC URL:", mxc);
    return null;
  }
  const media = `${baseUrl.replace(/\/$/, "")}/_matrix/client/v1/media`;
  const path = `${encodeURIComponent(server)}/${encodeURIComponent(mediaId)}`;
  if (!width && !height) return `${media}/download/${path}`;
  return `${media}/thumbnail/${path}?width=${width ?? ""}&height=${height ?? ""}&method=scale`;
}
