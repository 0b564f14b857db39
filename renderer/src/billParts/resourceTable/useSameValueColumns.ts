import { useState } from 'react';
import { recall, remember } from '#page/config/remembered.ts';

const read = (key: string) => recall(key) === 'true';

/** Whether a user wants to see the columns that say the same in every row. Remembered for each user. */
export function useSameValueColumns(userId: string): [boolean, (shown: boolean) => void] {
  const key = `qan:show-same-value-columns:${userId}`;
  const [held, setHeld] = useState(() => ({ key, shown: read(key) }));
  const current = held.key === key ? held : { key, shown: read(key) };
  if (current !== held) setHeld(current);
  const setShown = (shown: boolean) => {
    setHeld({ key, shown });
    remember(key, String(shown));
  };
  return [current.shown, setShown];
}
