/**
 * The address of a picture that may be loaded as it stands. People choose the text behind their avatar freely: an
 * address of a foreign server would tell that server who is online, and when.
 */
export function safePictureUrl(src: string | null | undefined): string | null {
  if (!src) return null;
  if (/^(?:blob:|data:image\/)/i.test(src)) return src;
  return URL.canParse(src, location.href) && new URL(src, location.href).origin === location.origin ? src : null;
}
