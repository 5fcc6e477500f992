import { useEffect, useState } from "react";
import { untilAnswered } from "../../app/client/answers.ts";

/** Loads a part of the older messages of an open chat. Keep it the same function. */
export type LoadOlder = () => Promise<"more" | "ended" | "failed">;

interface OlderMessages {
  /** Only at the end can an empty list say that there is nothing. What failed is tried again. */
  state: "loading" | "failed" | "more" | "ended";
  /** Loads until the list has something new. */
  loadMore(): void;
}

/**
 * For a list that is made of a chat's messages, such as its files: loads older ones until it has something to show, or the
 * chat has no more. Without a function to load with, it waits for one.
 */
export function useOlderMessages(count: number, loadOlder: LoadOlder | undefined): OlderMessages {
  const [wanted, setWanted] = useState(1);
  /** Another object after each part: whether that was enough shows only in the list. */
  const [loaded, setLoaded] = useState({ ended: false });
  const [failing, setFailing] = useState(false);
  const isShort = count < wanted;

  useEffect(() => {
    if (!isShort || loaded.ended || !loadOlder) return undefined;
    const left = new AbortController();
    async function load(older: LoadOlder): Promise<void> {
      const outcome = await older();
      if (left.signal.aborted) return;
      setFailing(outcome === "failed");
      if (outcome === "failed") throw new Error("No older messages came");
      setLoaded({ ended: outcome === "ended" });
    }
    void untilAnswered(() => load(loadOlder), left.signal);
    return () => left.abort();
  }, [isShort, loadOlder, loaded]);

  const now = failing ? "failed" : "loading";
  const next = isShort ? now : "more";
  return { state: loaded.ended ? "ended" : next, loadMore: () => setWanted(count + 1) };
}
