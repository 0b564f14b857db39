/*
 * Compares the ids of the rows before and after a change of data, in a layout effect and so before
 * the browser paints.
 */
import { useEffectEvent, useLayoutEffect, useRef } from 'react';

interface Rows<Data> {
  data: readonly Data[];
  getRowId?: ((row: Data, index: number) => string) | undefined;
}

/** Calls `onOpen` when a table gets other rows, but not when the same ones come with new figures. */
export function useOtherRows<Data>({ data, getRowId }: Rows<Data>, onOpen: () => void) {
  const last = useRef<Rows<Data>>({ data, getRowId });
  const open = useEffectEvent(onOpen);
  useLayoutEffect(() => {
    const before = last.current;
    // Remembered even when the rows are the same, so that the next comparison starts from the
    // latest data.
    last.current = { data, getRowId };
    if (before.data !== data && !areSame(before, last.current)) open();
  }, [data, getRowId]);
}

function areSame<Data>(one: Rows<Data>, other: Rows<Data>): boolean {
  if (one.data.length !== other.data.length) return false;
  const ids = new Set(idsOf(one));
  return idsOf(other).every(id => ids.has(id));
}

/**
 * Without `getRowId` a row's id is its place, so lists of equal length count as the same rows.
 */
const idsOf = <Data>({ data, getRowId }: Rows<Data>) =>
  data.map((row, index) => (getRowId ? getRowId(row, index) : String(index)));
