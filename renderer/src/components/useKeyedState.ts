import { useCallback, useState } from 'react';

/**
 * State that belongs to what is shown: with another key it starts anew, in the same rendering. What comes late for an
 * earlier key is dropped.
 */
export function useKeyedState<T>(key: unknown, initial: T): [T, (value: T | ((now: T) => T)) => void] {
  const [held, setHeld] = useState({ key, value: initial });
  const current = Object.is(held.key, key) ? held : { key, value: initial };
  if (current !== held) setHeld(current);
  const set = useCallback(
    (next: T | ((now: T) => T)) =>
      setHeld(now => {
        if (!Object.is(now.key, key)) return now;
        return { key, value: typeof next === 'function' ? (next as (now: T) => T)(now.value) : next };
      }),
    [key],
  );
  return [current.value, set];
}
