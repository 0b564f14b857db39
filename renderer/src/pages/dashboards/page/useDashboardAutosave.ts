import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { ParsedDashboard } from '../parsedDashboard.ts';

/** After the last of several edits, in milliseconds. */
const AUTOSAVE_DELAY_MS = 900;
/** After a save that failed. */
const RETRY_DELAY_MS = 10_000;

interface Autosave {
  parsed: ParsedDashboard | null;
  hasChanges: boolean;
  saving: boolean;
  /** False while there is nothing to save, or no use in trying. */
  enabled: boolean;
  save: () => Promise<unknown>;
}

/** Saves what has changed, again and again until it is saved. */
export function useDashboardAutosave({ parsed, hasChanges, saving, enabled, save }: Autosave): void {
  const tried = useRef<ParsedDashboard | null>(null);
  // A save that fails at once may be over before `saving` is seen to change.
  const [attempts, setAttempts] = useState(0);
  const run = useEffectEvent(() => {
    tried.current = parsed;
    setAttempts(count => count + 1);
    void save();
  });
  useEffect(() => {
    if (!enabled || !hasChanges || saving) return;
    const timer = setTimeout(run, tried.current === parsed ? RETRY_DELAY_MS : AUTOSAVE_DELAY_MS);
    return () => clearTimeout(timer);
  }, [parsed, hasChanges, saving, enabled, attempts]);
}
