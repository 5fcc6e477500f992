import { useEffect, useMemo, useState } from "react";
import { getClient } from "../client/clientState.ts";
import { MediaStreamPlugin } from "../native/plugins.ts";
import { rewriteToServerEntry } from "../native/serverEntry.ts";
import { isIOS } from "../platform.ts";
import { peekMemoryMedia } from "./cache/memoryMedia.ts";
import { mxcToAuthenticatedUrl } from "./mxcToAuthenticatedUrl.ts";

interface MediaStreaming {
  /** False when the caller has to download the file. */
  active: boolean;
  /** Nothing yet while the phone prepares it. */
  streamUrl: string | null;
  /** Ends the streaming for as long as the view lives. */
  onStreamError(): void;
}

/** A player sends no token: on iOS the native side adds it, elsewhere the service worker. */
function streamAddress(mxc: string): string | null {
  const client = getClient();
  const canStream = isIOS() || Boolean(navigator.serviceWorker?.controller);
  return client && canStream && !peekMemoryMedia(mxc) ? mxcToAuthenticatedUrl(mxc, client.baseUrl) : null;
}

async function prepareOnPhone(url: string): Promise<string> {
  const token = getClient()?.getAccessToken();
  if (!token) throw new Error("No access token available");
  return (await MediaStreamPlugin.prepare({ url: rewriteToServerEntry(url), token })).url;
}

/** Plays an unencrypted video while it arrives. Without a media URI nothing streams. */
export function useMediaStream(mxc: string | undefined): MediaStreaming {
  const [failed, setFailed] = useState(false);
  const [prepared, setPrepared] = useState<{ from: string; url: string }>();
  const address = useMemo(() => (mxc ? streamAddress(mxc) : null), [mxc]);
  const candidate = failed ? null : address;

  useEffect(() => {
    if (!candidate || !isIOS()) return undefined;
    let wanted = true;
    prepareOnPhone(candidate).then(
      (url) => wanted && setPrepared({ from: candidate, url }),
      () => wanted && setFailed(true),
    );
    return () => {
      wanted = false;
    };
  }, [candidate]);

  const onPhone = prepared?.from === candidate ? prepared.url : null;
  return { active: candidate !== null, streamUrl: isIOS() ? onPhone : candidate, onStreamError: () => setFailed(true) };
}
