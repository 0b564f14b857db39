import { useCallback, useState } from 'react';

interface BusyIds {
  /** The rows at which something is being done. */
  busy: ReadonlySet<string>;
  /** Marks a row until the work is over. */
  whileBusy: (id: string, work: () => Promise<unknown>) => Promise<void>;
}

/** Which rows of a list are at work, when several can be at once. */
export function useBusyIds(): BusyIds {
  const [busy, setBusy] = useState<ReadonlySet<string>>(new Set());
  const whileBusy = useCallback(async (id: string, work: () => Promise<unknown>) => {
    setBusy(ids => new Set(ids).add(id));
    try {
      await work();
    } finally {
      setBusy(ids => new Set([...ids].filter(each => each !== id)));
    }
  }, []);
  return { busy, whileBusy };
}
