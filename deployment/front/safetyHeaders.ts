/** On every answer. No rules for scripts or connections: the frames that show a shared HTML file would inherit them. */
export const SAFETY_HEADERS = new Map([
  ["Content-Security-Policy", "frame-ancestors 'none'"],
  ["X-Content-Type-Options", "nosniff"],
  ["Referrer-Policy", "same-origin"],
]);
