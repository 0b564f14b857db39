import type { List, UnitValue } from '#common/billRecords.ts';
import { numberText } from '#common/numberText.ts';

/** Quantities or prices in one line. */
export const unitLine = (units: List<UnitValue> | undefined): string =>
  (units ?? [])
    .filter(({ curr }) => curr !== 0)
    .map(({ curr, unit }) => `${numberText(curr, { maximumFractionDigits: 6 })} ${unit}`)
    .join(' · ') || '—';
