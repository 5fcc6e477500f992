import { type AuthenticatedMedia, useAuthenticatedMedia } from "../../app/media/useAuthenticatedMedia.ts";
import type { MediaInfo } from "../../model/files/readMediaContent.ts";

/** The small picture that the sender put beside a file. */
export function useThumbnail(thumbnail: MediaInfo["thumbnail"]): AuthenticatedMedia {
  return useAuthenticatedMedia({
    url: thumbnail?.url ?? "",
    mimeType: thumbnail?.mimetype,
    encryptedFile: thumbnail?.encryptedFile,
  });
}
