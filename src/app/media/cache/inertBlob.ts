const INERT_TYPES =
  /^(?:image\/(?:png|apng|jpe?g|gif|webp|avif|bmp|heic|heif|tiff|x-icon|vnd\.microsoft\.icon)|(?:audio|video)\/[\w.-]+|application\/pdf)$/;

/** A MIME type without its parameters. */
export function bareType(type: string | undefined): string {
  return type?.split(";", 1)[0]?.trim().toLowerCase() ?? "";
}

/** It can hold scripts, and more shapes than a page can draw: everywhere it shows as a file, never as a picture. */
export const isSvg = (type: string | undefined): boolean => bareType(type) === "image/svg+xml";

/**
 * The blob under a type that no browser runs as a page. Senders choose the type of their files, and an object URL
 * belongs to the app's own origin: an SVG or HTML file opened from one could read the session. Parameters go as well,
 * since a browser reads "image/gif;a=b,text/html" as HTML. Make every object URL of a file from this.
 */
export function inertBlob(blob: Blob): Blob {
  const type = bareType(blob.type);
  return new Blob([blob], { type: INERT_TYPES.test(type) ? type : "application/octet-stream" });
}
