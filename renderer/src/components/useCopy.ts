import { useCallback, useEffect, useState } from 'react';

interface Copy {
  copied: boolean;
  /** What was copied, for one that copies several texts; null again after a while, as `copied` is false. */
  copiedText: string | null;
  copy: (text: string) => Promise<boolean>;
}

/** `copied` stays true for `shownMs` after it worked. Without a clipboard nothing is copied, and nothing says so. */
export function useCopy(shownMs = 1500): Copy {
  const [copiedText, setCopiedText] = useState<string | null>(null);
  useEffect(() => {
    if (copiedText === null) return undefined;
    const timer = setTimeout(() => setCopiedText(null), shownMs);
    return () => clearTimeout(timer);
  }, [copiedText, shownMs]);
  const copy = useCallback(async (text: string) => {
    try {
      await navigator.clipboard.writeText(text);
    } catch {
      return false;
    }
    setCopiedText(text);
    return true;
  }, []);
  return { copied: copiedText !== null, copiedText, copy };
}
