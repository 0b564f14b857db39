import { useCallback, useState } from 'react';

/** State that belongs to what is shown: with another key it starts anew, in the same rendering. */
export function useKeyedState<T>(key: unknown, initial: T): [T, (value: T) => void] {
  const [held, setHeld] = useState({ key, value: initial });
  const current = Object.is(held.key, key) ? held : { key, value: initial };
  if (current !== held) setHeld(current);
  const set = useCallback((value: T) => setHeld({ key, value }), [key]);
  return [current.value, set];
}
