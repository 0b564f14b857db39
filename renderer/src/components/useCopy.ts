import { useCallback, useEffect, useState } from 'react';

/** `copied` stays true for `shownMs` after it worked. Without a clipboard nothing is copied, and nothing says so. */
export function useCopy(shownMs = 1500): { copied: boolean; copy: (text: string) => Promise<boolean> } {
  const [copied, setCopied] = useState(false);
  useEffect(() => {
    if (!copied) return undefined;
    const timer = setTimeout(() => setCopied(false), shownMs);
    return () => clearTimeout(timer);
  }, [copied, shownMs]);
  const copy = useCallback(async (text: string) => {
    try {
      await navigator.clipboard.writeText(text);
    } catch {
      return false;
    }
    setCopied(true);
    return true;
  }, []);
  return { copied, copy };
}
