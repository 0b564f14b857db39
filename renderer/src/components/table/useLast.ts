import { useState } from 'react';

/** The last value that was there: keeps a table's columns and filters in place while its next rows load. */
export function useLast<T>(value: T | null | undefined, first: T): T {
  const [last, setLast] = useState(first);
  if (value === null || value === undefined || value === last) return last;
  setLast(value);
  return value;
}
