import { useAnswer } from "../../app/client/answers.ts";
import { type EmojiEntry, loadEmojiData } from "./emojiData.ts";

/** Nothing while the data loads. Without a connection the list is empty until one is back: the recents work without it. */
export function useEmojiData(): EmojiEntry[] | undefined {
  const { data, failureReason } = useAnswer({ queryKey: ["emoji"], queryFn: loadEmojiData });
  return data ?? (failureReason ? [] : undefined);
}
