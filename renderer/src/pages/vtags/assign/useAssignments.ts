import { type QueryKey, useQueryClient } from '@tanstack/react-query';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Dimension, List } from '#common/billRecords.ts';
import { oneAfterAnother } from '#common/oneAfterAnother.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { qk } from '#page/api/queryKeys.ts';
import { type VTagKey, type VTagMappingGroup, type VTagResourceRow, VtService } from '#page/api/VtService.ts';
import { useToast } from '#page/components/useToast.tsx';
import { readAccountGroups } from '../useVTagGroups.ts';
import { assignUnits } from './assignUnits.ts';
import { waitApplied } from './waitApplied.ts';

interface AssignmentsInput {
  vTag: VTagKey;
  accountId: string;
  month: string;
  byDimList: boolean;
  /** Rows that are on show, whose dimensions a save may need later. */
  rows: readonly VTagResourceRow[];
  onDirtyChange: (dirty: boolean) => void;
}

/** A value that was chosen and isn't in the bills yet. */
interface Mark {
  valueId: string;
  save: number;
}

const MOST_REPEATS = 2;

/** Gives units their values. Each choice shows at once; the saves follow one after another. */
export function useAssignments({ vTag, accountId, month, byDimList, rows, onDirtyChange }: AssignmentsInput) {
  const { t } = useTranslation('vt');
  const toast = useToast();
  const cache = useQueryClient();
  const [pending, setPending] = useState<ReadonlyMap<string, Mark>>(() => new Map());
  const [inOrder] = useState(oneAfterAnother);
  const lastSave = useRef(0);
  const dims = useRef(new Map<string, List<Dimension>>());
  // A value may have been added only just before it was chosen.
  const values = useRef(vTag.values);
  useLayoutEffect(() => {
    values.current = vTag.values;
  }, [vTag.values]);
  useEffect(() => remember(dims.current, rows), [rows]);

  const dirty = pending.size > 0;
  useEffect(() => {
    onDirtyChange(dirty);
    return () => onDirtyChange(false);
  }, [dirty, onDirtyChange]);

  const readAnew = (...keys: QueryKey[]) => Promise.all(keys.map(queryKey => cache.invalidateQueries({ queryKey })));

  const savedValue = ({ vTagList }: VTagResourceRow) =>
    vTagList?.find(({ keyId }) => keyId === vTag.keyId)?.valueId ?? '';
  const shownValue = (row: VTagResourceRow) => pending.get(row.mrn)?.valueId ?? savedValue(row);

  /** `before` are the values that the units had. */
  async function store(units: readonly string[], valueId: string, before: ReadonlySet<string>) {
    const { keyId } = vTag;
    let groups = await readAccountGroups(keyId, accountId);
    const conditions = groups.filter(({ mrns, valId }) => !mrns?.length && before.has(valId));
    for (const { groupId } of conditions) await VtService.materializeVTagMappingGroup({ groupId });
    if (conditions.length > 0) groups = await readAccountGroups(keyId, accountId);
    const old = valuesIn(groups);
    const give = (stored: readonly VTagMappingGroup[], draft: ReadonlyMap<string, string>) =>
      assignUnits({
        groups: stored,
        keyId,
        accountId,
        draft,
        valueName: id => values.current?.find(value => value.id === id)?.value ?? '',
        month,
        byDimList,
        unitDims: mrn => dims.current.get(mrn),
      });
    let written: string[];
    try {
      written = await give(groups, new Map(units.map(mrn => [mrn, valueId])));
    } catch (error) {
      // Units leave their old values first. Without this they would be left with none.
      const left = new Set(units);
      const draft = new Map([...old].filter(([mrn]) => left.has(mrn)));
      await readAccountGroups(keyId, accountId)
        .then(stored => give(stored, draft))
        .catch(() => undefined);
      throw error;
    }
    const outcome = await waitApplied(keyId, accountId, written);
    const now = valuesIn(outcome.groups);
    const undone = units.filter(mrn => (now.get(mrn) ?? '') !== valueId && now.get(mrn) === old.get(mrn));
    return { ...outcome, undone };
  }

  async function write(units: readonly string[], valueId: string, before: ReadonlySet<string>) {
    let outcome = await store(units, valueId, before);
    // The engine takes a group whole, so that a colleague who writes it at the same moment puts back what it was before.
    for (let again = 0; outcome.undone.length > 0; again++) {
      if (again === MOST_REPEATS) throw new Error(t('common:state.gone'));
      outcome = await store(outcome.undone, valueId, before);
    }
    if (outcome.state === 'failed') toast.error(outcome.error || t('failed'));
    else if (outcome.state === 'timeout') toast.info(t('account.stillApplying'));
    else toast.success(t('account.saved', { count: units.length }));
    // What has been read since the write may tell of the time before the engine had applied it.
    await readAnew(['vt'], ['vtRes']);
  }

  function assign(chosen: readonly VTagResourceRow[], valueId: string) {
    remember(dims.current, chosen);
    const moved = chosen.filter(row => shownValue(row) !== valueId);
    if (moved.length === 0) return;
    const save = ++lastSave.current;
    const units = moved.map(({ mrn }) => mrn);
    const before = new Set(moved.map(savedValue).filter(Boolean));
    setPending(current => new Map([...current, ...units.map(mrn => [mrn, { valueId, save }] as const)]));
    void inOrder(async () => {
      try {
        await write(units, valueId, before);
      } catch (error) {
        toast.error(errorMessage(error) || t('failed'));
        // Somebody may have changed values or method meanwhile.
        await readAnew(qk.accounts.list(), ['vt'], ['vtRes']);
      }
      // A unit may have been given another value since, whose own save is still to come.
      setPending(current => new Map([...current].filter(([, mark]) => mark.save !== save)));
    });
  }
  return { dirty, assign, shownValue, isPending: (mrn: string) => pending.has(mrn) };
}

/** The value of each unit that stands in a group. */
const valuesIn = (groups: readonly VTagMappingGroup[]) =>
  new Map(groups.flatMap(({ mrns, valId }) => (mrns ?? []).map(mrn => [mrn, valId] as const)));

function remember(dims: Map<string, List<Dimension>>, units: readonly VTagResourceRow[]): void {
  for (const { mrn, dimList } of units) if (dimList) dims.set(mrn, dimList);
}
