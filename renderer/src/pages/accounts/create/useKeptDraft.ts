import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';

/**
 * A form that was left half-filled waits, until it is sent or given up. It lies in the cache, which holds what one user has
 * seen and never leaves the page's memory.
 */
export function useKeptDraft<Draft>(name: string, first: () => Draft) {
  const cache = useQueryClient();
  const [initial] = useState(() => cache.getQueryData<Draft>(keyOf(name)) ?? first());
  const [draft, setDraft] = useState(initial);
  // A tab that is shown again runs its effects once more: what was sent meanwhile must not come back.
  const isForgotten = useRef(false);
  useEffect(() => {
    if (isForgotten.current || draft === initial) return;
    cache.setQueryDefaults(keyOf(name), { gcTime: Infinity });
    cache.setQueryData(keyOf(name), draft);
  }, [cache, name, draft, initial]);
  const forget = () => {
    isForgotten.current = true;
    cache.removeQueries({ queryKey: keyOf(name) });
  };
  return { draft, setDraft, forget };
}

const keyOf = (name: string) => ['keptDraft', name];
