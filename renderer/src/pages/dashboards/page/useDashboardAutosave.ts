import { useEffect, useEffectEvent, useRef } from 'react';
import type { ParsedDashboard } from '../parsedDashboard.ts';

/** After the last of several edits, in milliseconds. */
const AUTOSAVE_DELAY_MS = 900;
/** After a save that failed. */
const RETRY_DELAY_MS = 10_000;

interface Autosave {
  parsed: ParsedDashboard | null;
  hasChanges: boolean;
  saving: boolean;
  enabled: boolean;
  save: () => Promise<unknown>;
}

/** Saves what has changed, again and again until it is saved. */
export function useDashboardAutosave({ parsed, hasChanges, saving, enabled, save }: Autosave): void {
  const tried = useRef<ParsedDashboard | null>(null);
  const run = useEffectEvent(() => {
    tried.current = parsed;
    void save();
  });
  useEffect(() => {
    if (!enabled || !hasChanges || saving) return;
    const timer = setTimeout(run, tried.current === parsed ? RETRY_DELAY_MS : AUTOSAVE_DELAY_MS);
    return () => clearTimeout(timer);
  }, [parsed, hasChanges, saving, enabled]);
}
