/**
 * Fetches what only a session needs, so that it is at hand after the sign-in, also when a release has taken it off the
 * server by then. The links lie in the page; where somebody is signed in, its first script has followed them already.
 */
export function fetchSessionParts(): void {
  const parts = document.getElementById("session-parts");
  if (!(parts instanceof HTMLTemplateElement)) return;
  // The browser reads scripts as they come, which would hold up the first frame.
  requestAnimationFrame(() => setTimeout(() => document.head.append(parts.content)));
}
