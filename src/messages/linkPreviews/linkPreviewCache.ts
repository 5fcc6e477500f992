import type { Query } from "@tanstack/react-query";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { readKeptData, writeKeptData } from "../../app/storage/keptUserData.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { fewAtATime } from "../../app/waiting/fewAtATime.ts";
import { fetchLinkPreview, TOO_LATE } from "./fetchLinkPreview.ts";
import { type LinkPreview, trimmedText } from "./linkPreview.ts";

interface KeptCard {
  preview: LinkPreview;
  /** When it was fetched. */
  timestamp: number;
}

const PREVIEW_HIT_TTL_MS = 7 * 24 * 3_600_000;
const PREVIEW_MISS_TTL_MS = 3_600_000;
/** The homeserver goes on reading a slow page, and has it at hand the next time. */
const PREVIEW_LATE_TTL_MS = 60_000;
const LINK_CARDS_MAX = 300;
const SAVE_DELAY_MS = 2000;

/**
 * A page may never answer, and over HTTP/1.1 six such requests stop all others. The links of the chat that was opened last,
 * and of its latest messages, come first: those show their cards.
 */
const fetchInTurn = fewAtATime(2, true);

let kept: Map<string, KeptCard> | undefined;
let saving: ReturnType<typeof setTimeout> | undefined;

/** Null for a link that has no card. One that had no answer in time is asked for again when its chat is next looked at. */
export const linkPreviewOf = (url: string) => ({
  queryKey: ["linkPreview", url],
  async queryFn(): Promise<LinkPreview | typeof TOO_LATE | null> {
    const preview = await fetchInTurn(() => fetchLinkPreview(url));
    if (preview) keep(preview);
    return preview ?? null;
  },
  staleTime({ state }: Query<LinkPreview | typeof TOO_LATE | null>) {
    if (state.data === TOO_LATE) return PREVIEW_LATE_TTL_MS;
    return state.data ? PREVIEW_HIT_TTL_MS : PREVIEW_MISS_TTL_MS;
  },
  initialData: () => keptCards().get(url)?.preview,
  initialDataUpdatedAt: () => keptCards().get(url)?.timestamp,
});

const keptCards = () => (kept ??= readKeptCards(readKeptData("linkCards", useSessionStore.getState().userId)));

function keep(preview: LinkPreview): void {
  keptCards().set(preview.url, { preview, timestamp: Date.now() });
  saving ??= setTimeout(() => {
    saving = undefined;
    const newest = [...keptCards()].toSorted(([, one], [, other]) => other.timestamp - one.timestamp);
    const userId = useSessionStore.getState().userId;
    writeKeptData("linkCards", userId, Object.fromEntries(newest.slice(0, LINK_CARDS_MAX)));
  }, SAVE_DELAY_MS);
}

function readKeptCards(saved: unknown): Map<string, KeptCard> {
  const cards = new Map<string, KeptCard>();
  for (const [url, entry] of Object.entries(isRecord(saved) ? saved : {})) {
    if (!isRecord(entry) || !isRecord(entry.preview) || typeof entry.timestamp !== "number") continue;
    const [title, description, image, siteName] = [
      entry.preview.title,
      entry.preview.description,
      entry.preview.image,
      entry.preview.siteName,
    ].map(trimmedText);
    cards.set(url, { preview: { url, title, description, image, siteName }, timestamp: entry.timestamp });
  }
  return cards;
}
