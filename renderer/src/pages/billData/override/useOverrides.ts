import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { BillIncludes } from '#common/billRecords.ts';
import { AccountService, type BillOverrideRow } from '#page/api/AccountService.ts';
import { changedSince, withStored } from '#page/api/changeStored.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useDraft } from '#page/components/useDraft.ts';
import { useSave } from '#page/components/useSave.ts';
import { mergedOverrides, readable, storedOverrides } from './overrideDraft.ts';

const NO_ROWS: BillOverrideRow[] = [];

/** The groups of a month's bill with the amounts that are put in their place, as stored and as typed. */
export function useOverrides(accountId: string, month: string, groupBy: string, includes: BillIncludes) {
  const { t } = useTranslation('bills');
  const readList = () => AccountService.getBillOverride(accountId, { month, groupBy, includes });
  const read = useAsyncData(readList, [accountId, month, groupBy, includes], {
    enabled: Boolean(accountId && groupBy),
  });
  const rows = read.data?.data?.override?.groups ?? NO_ROWS;
  const stored = useMemo(() => storedOverrides(rows), [rows]);
  // What was typed belongs to the list that it was typed into, and waits there.
  const list = JSON.stringify([accountId, month, groupBy, includes]);
  const { draft, changes, change, settle } = useDraft(list, stored, 'overrides');

  const { save, saving } = useSave(
    async () => {
      const typed = readable(changes);
      change(typed);
      await withStored(
        ['billOverride', accountId, month, groupBy],
        async () => (await readList()).data?.override?.groups,
        async now => {
          const current = storedOverrides(now);
          // What a colleague has entered since isn't overwritten unseen.
          if (Object.keys(typed).some(group => current[group] !== stored[group])) throw changedSince();
          const overrides = mergedOverrides(now, typed, includes);
          return AccountService.setBillOverride(accountId, { timestamp: month, groupBy, overrides });
        },
      );
      if (await read.refresh()) settle(typed);
    },
    { saved: t('management.saveSuccess'), failed: t('management.saveFailed') },
  );
  return { read, rows, draft, change, count: Object.keys(changes).length, save, saving };
}
