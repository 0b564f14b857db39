import { useState } from 'react';

const read = (key: string) => {
  try {
    return localStorage.getItem(key) === 'true';
  } catch {
    return false;
  }
};

/** Whether a user wants to see the columns that say the same in every row. Remembered for each user. */
export function useSameValueColumns(userId: string): [boolean, (shown: boolean) => void] {
  const key = `qan:show-same-value-columns:${userId}`;
  const [held, setHeld] = useState(() => ({ key, shown: read(key) }));
  const current = held.key === key ? held : { key, shown: read(key) };
  if (current !== held) setHeld(current);
  const setShown = (shown: boolean) => {
    setHeld({ key, shown });
    try {
      localStorage.setItem(key, String(shown));
    } catch {
      // The choice then holds as long as the page lives.
    }
  };
  return [current.shown, setShown];
}
