/*
 * Reads a message's content once and hands the result to the component for its kind. Pictures,
 * videos and audio have their own; everything else becomes a file row.
 */
import { useMemo } from "react";
import type { FileMessage } from "../../model/files/fileViewerStore.ts";
import { mediaKindOf } from "../../model/files/mediaKind.ts";
import { readMediaContent } from "../../model/files/readMediaContent.ts";
import { AudioContent } from "./AudioContent.tsx";
import { FileContent } from "./FileContent.tsx";
import { ImageContent } from "./ImageContent.tsx";
import { VideoContent } from "./VideoContent.tsx";

/** What stands in the bubble of a picture, a video, a voice note or a file. */
export function MediaBody({ content, message }: { content: Readonly<Record<string, unknown>>; message: FileMessage }) {
  const { eventId } = message;
  // Keyed by the object itself: a content changed in place would not be read again.
  const media = useMemo(() => readMediaContent(content), [content]);
  switch (mediaKindOf(content)) {
    case "m.image":
      return <ImageContent media={media} message={message} />;
    case "m.video":
      return <VideoContent media={media} eventId={eventId} />;
    // Audio that isn't a voice note is also shown as a file, which brings its name, size and
    // download.
    case "m.audio":
      return (
        <>
          <AudioContent media={media} eventId={eventId} />
          {!media.isVoice && <FileContent media={media} message={message} />}
        </>
      );
    default:
      return <FileContent media={media} message={message} />;
  }
}
