import type { List, UnitValue } from '#common/billRecords.ts';
import { trimNumber } from '#page/components/table/trimNumber.ts';

/** Quantities or prices in one line. */
export const unitLine = (units: List<UnitValue> | undefined): string =>
  (units ?? [])
    .filter(({ curr }) => curr !== 0)
    .map(({ curr, unit }) => `${trimNumber(curr, 6)} ${unit}`)
    .join(' · ') || '—';
