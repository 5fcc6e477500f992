import { useEffect, useState } from "react";

/**
 * For a button that copies a text and shows that it did: for a moment, or with `Infinity` for good. `copy` answers false
 * when the browser refuses.
 */
export function useCopy(shownMs = 1500) {
  const [copied, setCopied] = useState(false);
  useEffect(() => {
    const timer = copied && shownMs < Infinity ? setTimeout(() => setCopied(false), shownMs) : undefined;
    return () => clearTimeout(timer);
  }, [copied, shownMs]);

  async function copy(text: string): Promise<boolean> {
    try {
      await navigator.clipboard.writeText(text);
      setCopied(true);
      return true;
    } catch (error) {
      console.warn("[Clipboard] Could not copy:", error);
      return false;
    }
  }
  return { copied, copy, showCopied: () => setCopied(true) };
}
