import type { BillIncludes } from '#common/billRecords.ts';
import type { BillOverrideRow, BillOverrides } from '#page/api/AccountService.ts';

/** What was typed in place of the stored overrides, by group key. Nothing typed is no override. */
export type OverrideDraft = Readonly<Record<string, string>>;

/** Stands for typed text that is no number, such as "12e": a number field keeps that to itself, and reads as empty. */
export const NO_NUMBER = 'NaN';

export const groupOf = ({ origin }: BillOverrideRow) => origin.groupKey.key;

/** A stored override as it stands in its field. */
const storedText = ({ paymentOverride: stored }: BillOverrideRow) => (stored?.exist ? String(stored.value) : '');

export function overrideText(row: BillOverrideRow, draft: OverrideDraft): string {
  const group = groupOf(row);
  return Object.hasOwn(draft, group) ? draft[group]! : storedText(row);
}

export const isOverridden = (text: string) => text.trim() !== '';

export const countChanges = (rows: readonly BillOverrideRow[], draft: OverrideDraft) =>
  rows.filter(row => overrideText(row, draft) !== storedText(row)).length;

/** The engine takes the overrides of all groups at once: those that are left out of the list would stay. */
export function draftedOverrides(
  rows: readonly BillOverrideRow[],
  draft: OverrideDraft,
  includes: BillIncludes,
): BillOverrides['overrides'] {
  return rows.map(row => {
    const text = overrideText(row, draft);
    return { groupKey: groupOf(row), payment: Number(text) || 0, includes, disabled: !isOverridden(text) };
  });
}
