import { useEffect } from 'react';
import { recall, remember } from '#page/config/remembered.ts';

/**
 * How many rows a list has or, while it is read (`rows` is undefined), had last time: with so much room kept for it, what
 * stands below doesn't move away from under the pointer. `atFirst`: nothing is known yet.
 */
export function useUsualRows(list: string, rows: number | undefined, atFirst: number): number {
  const key = `qan.rows.${list}`;
  useEffect(() => {
    if (rows !== undefined) remember(key, `${rows}`);
  }, [key, rows]);
  return rows ?? Number(recall(key) ?? atFirst);
}
