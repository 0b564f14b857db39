import { useState } from 'react';

/**
 * The first of a list, where nothing has been chosen. It stays when a later reading puts another one before it, and nothing
 * takes its place when it has gone.
 */
export function useFirst(offered: readonly string[]): string {
  const [held, setHeld] = useState('');
  const first = held || (offered[0] ?? '');
  if (first !== held) setHeld(first);
  return offered.includes(first) ? first : '';
}
