import { useEffect, useState } from 'react';

/** How many turns fill the window when a conversation opens, and how many follow at a time. */
const AT_ONCE = 12;

/**
 * The first turn to draw: the end of a long conversation is there at once, and what lies above it follows in steps too
 * short to be felt.
 */
export function useDrawnFrom(count: number): number {
  const [missing, setMissing] = useState<number | null>(null);
  const from = count === 0 ? 0 : (missing ?? Math.max(0, count - AT_ONCE));
  useEffect(() => {
    if (count === 0 || missing === 0) return undefined;
    const next = setTimeout(() => setMissing(Math.max(0, from - AT_ONCE)), 30);
    return () => clearTimeout(next);
  }, [count, from, missing]);
  return from;
}
