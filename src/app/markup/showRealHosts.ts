import { parseUrl, PERMALINK_HOST } from "../links/parseUrl.ts";
import { decodeHtmlEntities, escapeHtml } from "./escapeHtml.ts";
import { findUrls } from "./urls.ts";

export const REAL_HOST_CLASS = "link-host";

/** Holds for the sanitiser's output. */
const LINK = /<a [^<>]*?href="([^"]*)"[^<>]*>([^]*?)<\/a>/g;

/** `good.test/x`, and not `app.ts` or `Object.keys`. */
const BARE_ADDRESS =
  /^(?:[\p{L}\d-]+\.)+(?:com|org|net|edu|gov|app|dev|test|(?!cc|cs|db|go|gz|js|kt|md|pl|ps|py|rb|rs|sh|so|tf|ts)[a-z]{2})(?::\d+)?(?:[/?#]\S*)?$/iu;

/** A link whose label is an address on another host gets the real host behind it. */
export function showRealHosts(html: string): string {
  return html.replace(LINK, (link, href: string, label: string) => {
    const real = hostOf(decodeHtmlEntities(href));
    const shown = hostOf(addressIn(decodeHtmlEntities(label.replace(/<[^>]*>/g, ""))));
    // A person can be called like a site.
    if (!real || !shown || real === shown || real === PERMALINK_HOST) return link;
    return `${link} <span class="${REAL_HOST_CLASS}" dir="ltr">(${escapeHtml(real)})</span>`;
  });
}

/** The empty text when there is none. */
export function addressIn(label: string): string {
  const words = label.replace(/\p{Cf}/gu, "").trim();
  const [first] = findUrls(words.replace(/https?:\/\//gi, (scheme) => scheme.toLowerCase()));
  return first?.url ?? (BARE_ADDRESS.test(words) ? `https://${words}` : "");
}

const hostOf = (address: string): string | undefined =>
  parseUrl(address.replace(/^\/\//, "https://"))?.hostname.replace(/^www\./, "");
