import { useEffect, useState } from "react";
import { onVisibleOrOnline } from "../../app/waiting/onVisibleOrOnline.ts";
import { type EmojiEntry, loadEmojiData } from "./emojiData.ts";

/** Nothing while the data loads. Without a connection the list is empty until one is back: the recents work without it. */
export function useEmojiData(): EmojiEntry[] | undefined {
  const [entries, setEntries] = useState<EmojiEntry[]>();
  useEffect(() => {
    const load = () => void loadEmojiData().then(setEntries, () => setEntries([]));
    load();
    return onVisibleOrOnline(load);
  }, []);
  return entries;
}
