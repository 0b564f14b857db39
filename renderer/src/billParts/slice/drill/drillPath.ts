import type { BillDetailRow } from '#common/billRecords.ts';
import { ACCOUNT_DIM, isTagDim, keyIn } from './drillRows.ts';

/** One column of a drill. */
export interface DrillStep {
  dimId: string;
  /** The chosen value; null: none yet. */
  value: string | null;
}

/** What a drill can go by. */
export interface DrillSource {
  rows: readonly BillDetailRow[];
  /** The dimensions that the rows carry. */
  present: ReadonlySet<string>;
  /** The dimensions on offer, in order. */
  catalogue: readonly string[];
}

/** The rows under a path's choices, up to the first column without one. */
export function rowsUnder(rows: readonly BillDetailRow[], path: readonly DrillStep[]): readonly BillDetailRow[] {
  const open = path.findIndex(({ value }) => value === null);
  const picked = open < 0 ? path : path.slice(0, open);
  return picked.length ? rows.filter(row => picked.every(({ dimId, value }) => keyIn(row, dimId) === value)) : rows;
}

/** Tells whether a dimension has a value under a path. Where the rows can't tell, every dimension may have one. */
function hasValueUnder({ rows, present }: DrillSource, path: readonly DrillStep[]): (dimId: string) => boolean {
  if (!rows.length || path.some(({ dimId }) => !present.has(dimId))) return () => true;
  const under = new Set<string>();
  for (const { dims } of rowsUnder(rows, path)) {
    for (const { groupBy, groupKey } of dims ?? []) if (groupKey?.key) under.add(groupBy);
  }
  return dimId => under.has(dimId);
}

/**
 * The columns of a drill: those that the user made, and after the last choice the next dimension, if there is anything
 * left to tell apart.
 */
export function columnsOf(source: DrillSource, steps: readonly DrillStep[]): readonly DrillStep[] {
  const last = steps.at(-1);
  if (last?.value === null) return steps;
  const next = last ? dimOptions(source, steps)[0] : source.catalogue[0];
  return next === undefined ? steps : [...steps, { dimId: next, value: null }];
}

/** The dimensions, other than tags, on offer after a path. `own` stays whatever the path says. */
export function dimOptions(source: DrillSource, path: readonly DrillStep[], own?: string): string[] {
  const hasValue = hasValueUnder(source, path);
  const used = new Set(path.map(({ dimId }) => dimId));
  return source.catalogue.filter(
    id => !isTagDim(id) && id !== ACCOUNT_DIM && (id === own || (!used.has(id) && hasValue(id))),
  );
}

/** Chooses a value in a column, or takes the choice back. Later columns close. */
export function pickValue(columns: readonly DrillStep[], at: number, value: string): DrillStep[] {
  const { dimId, value: picked } = columns[at]!;
  return [...columns.slice(0, at), { dimId, value: picked === value ? null : value }];
}

export function setDim(columns: readonly DrillStep[], at: number, dimId: string): DrillStep[] {
  return [...columns.slice(0, at), { dimId, value: null }];
}

/** The steps that narrow an account's bill: those with a choice, but for that of the account. */
export function pickedSteps(path: readonly DrillStep[]): { dimId: string; value: string }[] {
  return path.flatMap(({ dimId, value }) => (value === null || dimId === ACCOUNT_DIM ? [] : [{ dimId, value }]));
}
