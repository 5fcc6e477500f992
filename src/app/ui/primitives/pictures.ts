/**
 * Builds sample avatars as SVG data URLs, so they need no request: ground paints a gradient
 * square, the marks follow it, and drawing wraps and encodes the whole. Encoding is required, as a
 * bare "#" in a colour would start the URL's fragment.
 */
const drawing = (content: string): string =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 40 40">${content}</svg>`)}`;

/**
 * Must come first in the content, or it would cover the marks. The fixed id "g" doesn't clash,
 * because each picture is a document of its own.
 */
const ground = (from: string, to: string): string =>
  `<linearGradient id="g" x1="0" y1="0" x2="1" y2="1"><stop offset="0" stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient><path fill="url(#g)" d="M0 0h40v40H0z"/>`;

/** Faces of two sample agents. */
export const WREN = drawing(
  `${ground("#6d3fe0", "#2f1d6b")}<path d="M11 25 20 13l9 12M20 13v13" fill="none" stroke="#fff" stroke-opacity=".65" stroke-width="1.4"/><g fill="#fff"><circle cx="20" cy="13" r="3.4"/><circle cx="11" cy="25" r="2.5"/><circle cx="29" cy="25" r="2.5"/><circle cx="20" cy="27" r="1.9"/></g>`,
);
export const FINCH = drawing(
  `${ground("#c2477f", "#5c1f57")}<path d="M20 11 29 20 20 29 11 20ZM11 20h18" fill="none" stroke="#fff" stroke-opacity=".65" stroke-width="1.4"/><g fill="#fff"><circle cx="20" cy="20" r="3.2"/><circle cx="20" cy="11" r="2.3"/><circle cx="29" cy="20" r="1.9"/><circle cx="20" cy="29" r="2.3"/><circle cx="11" cy="20" r="1.9"/></g>`,
);
