import { escapeHtml } from "../../../app/markup/escapeHtml.ts";

/** The page's own scripts, styles and inline data work; nothing is fetched. */
const HTML_PREVIEW_CSP =
  "default-src 'none'; script-src 'unsafe-inline' 'unsafe-eval' data: blob:; " +
  "style-src 'unsafe-inline' data: blob:; img-src data: blob:; font-src data: blob:; " +
  "media-src data: blob:; worker-src data: blob:";

const HTML_URL_ATTRIBUTES = new Set(["src", "poster", "background", "xlink:href", "data", "srcset", "imagesrcset"]);
const STAYS_IN_THE_PAGE = /^\s*(?:data:|blob:|#)/i;

type LinkTarget = "_blank" | "_top";

const linkTargetScript = (target: LinkTarget) => `document.addEventListener("click", (event) => {
  const link = event.composedPath().find((node) => node.localName === "a" && node.hasAttribute("href"));
  if (!link || link.getAttribute("href").startsWith("#")) return;
  link.setAttribute("target", "${target}");
  link.setAttribute("rel", "noopener noreferrer");
}, true);`;

/**
 * No policy governs calls, and a call's server may be anybody's. This closes only the plain way: a frame that the page
 * writes for itself has them again. Nor does a policy stop the connections that a browser opens ahead of a load.
 */
const NO_CALLS_SCRIPT = "delete window.RTCPeerConnection; delete window.webkitRTCPeerConnection;";

const PARSE_STEP_CHARS = 8000;
const PARSE_LIMIT_MS = 2000;

/** Into a document that runs and loads nothing. In steps: some thousand tags inside each other take minutes. */
function parseInTime(html: string): Document | undefined {
  const parsed = document.implementation.createHTMLDocument().open();
  const { write, close } = Document.prototype;
  const deadline = performance.now() + PARSE_LIMIT_MS;
  for (let at = 0; at < html.length; at += PARSE_STEP_CHARS) {
    if (performance.now() > deadline) return undefined;
    write.call(parsed, html.slice(at, at + PARSE_STEP_CHARS));
  }
  close.call(parsed);
  return parsed;
}

export const policyElement = (policy: string) => `<meta http-equiv="Content-Security-Policy" content="${policy}">`;

/** Somebody's HTML file as a page that works and fetches nothing. Nothing when it takes too long to read. */
export function makeSafeHtmlPage(html: string, linkTarget: LinkTarget = "_blank"): string | undefined {
  const parsed = parseInTime(html);
  if (!parsed) return undefined;
  // An element with a name hides the member of that name on its document or form. The prototypes can't be fooled.
  const { getAttribute, getAttributeNames, matches, remove, removeAttribute } = Element.prototype;
  const [root, ...inside] = Document.prototype.querySelectorAll.call(parsed, "*");
  for (const element of root ? [root, ...inside] : []) {
    if (matches.call(element, "base, meta[http-equiv]")) remove.call(element);
    for (const name of getAttributeNames.call(element)) {
      const loads = HTML_URL_ATTRIBUTES.has(name.toLowerCase()) || (name === "href" && element.localName === "link");
      if (loads && !STAYS_IN_THE_PAGE.test(getAttribute.call(element, name) ?? "")) removeAttribute.call(element, name);
    }
  }
  // Written before all that is the file's, these begin the head whatever follows. Without the base, a link to a place
  // in the page would lead to the app's address.
  const script = NO_CALLS_SCRIPT + linkTargetScript(linkTarget);
  const head = `${policyElement(HTML_PREVIEW_CSP)}<base href="about:srcdoc"><script>${script}</script>`;
  return `<!DOCTYPE html>${head}${root?.outerHTML ?? ""}`;
}

interface Frame {
  html: string;
  title: string;
  sandbox: string;
  /** Further markup for the head of the page around it. */
  head?: string;
}

/** A page of the app's own that is filled by one sandboxed frame, and holds the frame's HTML only escaped. */
export function pageAroundFrame({ html, title, sandbox, head = "" }: Frame): string {
  return `<!DOCTYPE html><html><head><meta charset="utf-8">${head}
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escapeHtml(title)}</title>
<style>html, body { margin: 0; height: 100% } iframe { display: block; border: 0; width: 100%; height: 100% }</style>
</head><body><iframe title="${escapeHtml(title)}" sandbox="${sandbox}" referrerpolicy="no-referrer"
srcdoc="${escapeHtml(html)}"></iframe></body></html>`;
}
