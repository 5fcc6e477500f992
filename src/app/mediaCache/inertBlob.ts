const INERT_TYPES =
  /^(?:image\/(?:png|apng|jpe?g|gif|webp|avif|bmp|heic|heif|tiff|x-icon|vnd\.microsoft\.icon)|audio\/.+|video\/.+|application\/pdf)$/;

/**
 * The blob under a type that no browser runs as a page. Senders choose the type of their files, and an object URL
 * belongs to the app's own origin: an SVG or HTML file opened from one could read the session. Make every object URL
 * of a file from this.
 */
export function inertBlob(blob: Blob): Blob {
  const type = blob.type.split(";", 1)[0]?.trim() ?? "";
  return INERT_TYPES.test(type) ? blob : new Blob([blob], { type: "application/octet-stream" });
}
