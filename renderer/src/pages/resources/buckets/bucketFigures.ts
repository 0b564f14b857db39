import type { InventoryBucket, UtilMetric } from '#common/inventoryRecords.ts';
import { numberText } from '#common/numberText.ts';
import { monthStart } from '#common/period.ts';
import { fmtBytes } from '#common/resourceUnits.ts';

/** Everyone can read it, whatever the engine noticed. */
export const isPublic = ({ acl }: InventoryBucket): boolean => acl?.startsWith('public') ?? false;

/** What came together since the month began; nothing where it isn't measured. */
const sumOf = (figure: UtilMetric | undefined) => (figure?.available ? (figure.sum ?? 0) : undefined);

export function sumBytes(figure: UtilMetric | undefined): string | undefined {
  const sum = sumOf(figure);
  return sum === undefined ? undefined : fmtBytes(sum);
}

export function sumCount(figure: UtilMetric | undefined): string | undefined {
  const sum = sumOf(figure);
  return sum === undefined ? undefined : numberText(sum);
}

export const tierSize = (bytes = 0): string => (bytes > 0 ? fmtBytes(bytes) : '—');

/** The month up to a day. */
export const monthRange = (end: string) => ({ start: monthStart(end), end });
