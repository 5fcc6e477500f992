import { APP_URL_SCHEME } from "../../app/links/links.ts";

/** Carried by the code that a signed-in device shows: the new device claims its offer with it. */
export function buildSigninClaimLink(offer: { offerId: string; scan: string }): string {
  return `${APP_URL_SCHEME}://signin/claim?${new URLSearchParams({ o: offer.offerId, s: offer.scan })}`;
}

export function parseSigninClaimLink(text: string): { offerId: string; scan: string } | undefined {
  let link: URL;
  try {
    link = new URL(text.trim());
  } catch {
    return undefined;
  }
  const offerId = link.searchParams.get("o");
  const scan = link.searchParams.get("s");
  if (link.protocol !== `${APP_URL_SCHEME}:` || !link.pathname.endsWith("claim") || !offerId || !scan) {
    return undefined;
  }
  return { offerId, scan };
}

/** Carried by the code that a new device shows: the signed-in phone that scans it answers the request. */
export function buildSigninScanLink(ticket: { requestId: string; scan: string }): string {
  return `${APP_URL_SCHEME}://signin/scan?${new URLSearchParams({ r: ticket.requestId, s: ticket.scan })}`;
}
