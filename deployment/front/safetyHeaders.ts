/** On every answer. No rules for scripts or connections: the frames that show a shared HTML file would inherit them. */
export const SAFETY_HEADERS = new Map([
  ["Content-Security-Policy", "frame-ancestors 'none'"],
  // A page that has opened the app could else lead it elsewhere later, as from a provider into another account.
  ["Cross-Origin-Opener-Policy", "same-origin"],
  ["X-Content-Type-Options", "nosniff"],
  ["Referrer-Policy", "same-origin"],
]);
