import { useEffect, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { Dimension, List } from '#common/billRecords.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import type { VTagKey } from '#page/api/VtService.ts';
import { useToast } from '#page/components/useToast.tsx';
import type { Unit } from './useUnits.ts';
import { valueChange } from './valueChange.ts';

interface AssignmentsInput {
  vTag: VTagKey;
  account: { id: string; name: string };
  month: string;
  byDimList: boolean;
  /** Rows that are on show, whose dimensions a save may need later. */
  rows: readonly Unit[];
  onDirtyChange: (dirty: boolean) => void;
}

/** Gives units their values. Each choice shows at once; the saves follow one after another. */
export function useAssignments({ vTag, account, month, byDimList, rows, onDirtyChange }: AssignmentsInput) {
  const { t } = useTranslation('vt');
  const toast = useToast();
  const all = valueChange.useUnfinished();
  const { keyId } = vTag;
  const accountId = account.id;
  const own = useMemo(
    () => all.filter(({ work }) => work.keyId === keyId && work.accountId === accountId),
    [all, keyId, accountId],
  );
  /** What was chosen and isn't in the bills yet. Undefined is what was there before. */
  const pending = useMemo(
    () =>
      new Map(
        own.flatMap(({ work, isRefused }) =>
          work.units.map(mrn => [mrn, isRefused ? work.before?.[mrn] : work.valueId] as const),
        ),
      ),
    [own],
  );
  const dims = useRef<Record<string, List<Dimension>>>({});
  useEffect(() => remember(dims.current, rows), [rows]);

  // One that waits for the engine goes on wherever the user is.
  const dirty = own.some(({ problem }) => problem === undefined);
  useEffect(() => {
    onDirtyChange(dirty);
    return () => onDirtyChange(false);
  }, [dirty, onDirtyChange]);

  const shownValue = ({ mrn, valueId }: Unit) => pending.get(mrn) ?? valueId;

  async function assign(chosen: readonly Unit[], valueId: string) {
    remember(dims.current, chosen);
    const moved = chosen.filter(row => shownValue(row) !== valueId);
    if (moved.length === 0) return;
    try {
      const { state, error } = await valueChange.begin(t('account.values', { key: vTag.key, account: account.name }), {
        keyId,
        accountId,
        month,
        byDimList,
        units: moved.map(({ mrn }) => mrn),
        dims: byDimList ? { ...dims.current } : {},
        valueId,
        seen: Object.fromEntries(moved.map(row => [row.mrn, shownValue(row)])),
      });
      if (state === 'failed') toast.error(error || t('failed'));
      else if (state === 'timeout') toast.info(t('account.stillApplying'));
      else toast.success(t('account.saved', { count: moved.length }));
    } catch (error) {
      toast.error(errorMessage(error) || t('failed'));
    }
  }
  return {
    busy: own.length > 0,
    assign: (chosen: readonly Unit[], valueId: string) => void assign(chosen, valueId),
    shownValue,
    isPending: (mrn: string) => pending.has(mrn),
  };
}

function remember(dims: Record<string, List<Dimension>>, units: readonly Unit[]): void {
  for (const { mrn, dimList } of units) if (dimList) dims[mrn] = dimList;
}
