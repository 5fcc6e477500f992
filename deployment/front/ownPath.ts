/** The address of a request, if it is a plain path: "//host/…", "/\host/…" and a whole address name another host. */
export function ownPath(target = ""): URL | undefined {
  if (!/^\/(?![/\\])/.test(target)) return undefined;
  const url = URL.parse(target, "http://front");
  // "/.//host" turns into the like once its dots are resolved.
  return url?.host === "front" && !url.pathname.startsWith("//") ? url : undefined;
}
