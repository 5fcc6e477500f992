/**
 * Wraps the `fetch` and the XMLHttpRequest `open` of a given scope, so that each address passes
 * through `rewrite` before the original function gets it.
 */
export interface NetworkScope {
  fetch: typeof fetch;
  XMLHttpRequest?: typeof XMLHttpRequest;
}

/** Sends every request of the page through `rewrite` first. */
export function patchFetchForServerEntry(scope: NetworkScope, rewrite: (url: string) => string): void {
  // Bound because a browser's `fetch` fails when called on a foreign object.
  const plainFetch = scope.fetch.bind(scope);
  scope.fetch = (input, init) => plainFetch(rewriteInput(input, rewrite), init);

  const request = scope.XMLHttpRequest?.prototype;
  if (!request) return;
  const plainOpen: unknown = Reflect.get(request, "open");
  if (typeof plainOpen !== "function") return;
  // `rest` keeps the number of arguments: an explicit undefined for `async` would make the request
  // synchronous.
  request.open = function open(method: string, url: string | URL, ...rest: unknown[]) {
    Reflect.apply(plainOpen, this, [method, rewrite(String(url)), ...rest]);
  };
}

function rewriteInput(input: RequestInfo | URL, rewrite: (url: string) => string): RequestInfo | URL {
  if (typeof input === "string") return rewrite(input);
  if (input instanceof URL) return new URL(rewrite(input.href));
  const url = rewrite(input.url);
  return url === input.url ? input : new Request(url, input);
}
