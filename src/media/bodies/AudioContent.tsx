/*
 * Shows a voice player as soon as there is an address to play, and until then a still row of bars
 * with a spinner or an error mark. The address comes from the fetched file or from the local copy
 * of a pending upload. When the player reports an error, the row takes its place again.
 */
import { LoaderCircle, Play } from "lucide-react";
import { useState } from "react";
import { useAuthenticatedMedia } from "../../app/media/useAuthenticatedMedia.ts";
import { isOnItsWay, type MediaBodyProps } from "../../model/files/readMediaContent.ts";
import { translate } from "../../text/translate.ts";
import { usePendingUpload } from "../attachments/pendingUploadsStore.ts";
import { VoiceBars } from "./VoiceBars.tsx";
import { VoicePlayer } from "./VoicePlayer.tsx";

export function AudioContent({ media, eventId }: MediaBodyProps) {
  const { url, body, info, encryptedFile, waveform } = media;
  const upload = usePendingUpload(url, eventId);
  const fetched = useAuthenticatedMedia({
    url: isOnItsWay(url) ? "" : url,
    mimeType: info.mimetype,
    size: info.size,
    encryptedFile,
  });
  // Holds the address that failed instead of a plain flag, so a different address, such as the
  // fetched file after the local one, gets its own try.
  const [unreadable, setUnreadable] = useState<string>();
  // The local file goes a few seconds after its upload, which would break off the listening.
  const src = fetched.blobUrl ?? upload?.localBlobUrl;

  if (src && src !== unreadable) {
    const uploading = upload?.status === "uploading";
    return <VoicePlayer src={src} media={media} uploading={uploading} onError={() => setUnreadable(src)} />;
  }

  const waiting = isOnItsWay(url) ? "uploading" : fetched.loading && "loading";
  // An address that reaches this point has already failed in the player, so it counts as an error
  // even while something is still loading.
  const state = (!src && waiting) || "error";
  return (
    <div className="voice" data-state={state} data-testid={`audio-${state}-${body}`}>
      <span className="knob">
        {state === "error" ? (
          <Play className="icon s14" aria-hidden />
        ) : (
          <LoaderCircle className="icon s14 spin" aria-hidden />
        )}
      </span>
      <span className="bars">
        <VoiceBars waveform={waveform} />
      </span>
      <span>{{ uploading: translate("widgets.message.uploading"), loading: "0:00", error: "--:--" }[state]}</span>
    </div>
  );
}
