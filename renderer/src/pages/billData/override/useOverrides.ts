import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import type { BillIncludes } from '#common/billRecords.ts';
import { formatCurrency } from '#common/money.ts';
import { AccountService, type BillOverrideElsewhere, type BillOverrideRow } from '#page/api/AccountService.ts';
import { changeStored } from '#page/api/changeStored.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useKeptState } from '#page/components/KeptChoices.tsx';
import { useDraft } from '#page/components/useDraft.ts';
import { useSave } from '#page/components/useSave.ts';
import { labelled } from '#page/config/labelled.ts';
import {
  groupName,
  groupOf,
  mergedOverrides,
  type OverrideList,
  readable,
  storedOverrides,
  storedText,
} from './overrideDraft.ts';

const NO_ROWS: BillOverrideRow[] = [];
const NONE: BillOverrideElsewhere[] = [];

/** The groups of a month's bill with the amounts that are put in their place, as stored and as typed. */
export function useOverrides(account: ProvAccount, month: string, groupBy: string, includes: BillIncludes) {
  const { t } = useTranslation('bills');
  const { id: accountId, type } = account;
  const readList = () => AccountService.getBillOverride(accountId, { month, groupBy, includes });
  const read = useAsyncData(readList, [accountId, month, groupBy, includes], {
    enabled: Boolean(accountId && groupBy),
  });
  const rows = read.data?.data?.override?.groups ?? NO_ROWS;
  const elsewhere = read.data?.data?.override?.elsewhere ?? NONE;
  const awaitsBill = rows.length > 0 && read.data?.data?.override?.awaitsBill === true;
  const stored = useMemo(() => storedOverrides(rows), [rows]);

  // What was typed belongs to the list that it was typed into, and waits there: who enters amounts looks them up in the
  // other views.
  const list = JSON.stringify([accountId, month, groupBy, includes]);
  const { draft, changes, change, settle, waiting } = useDraft(list, stored, 'overrides');
  const unsaved = waiting.map((other): OverrideList => {
    const [owner, ofMonth, by, filters] = JSON.parse(String(other)) as [string, string, string, BillIncludes];
    return { accountId: owner, month: ofMonth, groupBy: by, includes: filters };
  });
  /**
   * What the user knows to stand for a group that they change: what they typed over, and what they have sent, since its
   * answer may be lost. Anything else is a colleague's.
   */
  const [known] = useKeptState('overrides known', new Map<string, readonly string[]>());
  const edit = (group: string, text: string) => {
    if (changes[group] === undefined) known.set(list + group, [stored[group] ?? '']);
    change({ [group]: text });
  };

  const { save, saving } = useSave(
    async () => {
      const typed = readable(changes);
      change(typed);
      /** A colleague's amount is replaced only by who has been told of it. */
      const tellOfOthers = (now: readonly BillOverrideRow[]) => {
        const told: string[] = [];
        for (const row of now) {
          const [group, text] = [groupOf(row), storedText(row)];
          const own = typed[group];
          if (own === undefined) continue;
          const expected = [...(known.get(list + group) ?? []), own];
          const isOthers = text !== '' && !expected.includes(text);
          known.set(list + group, isOthers ? [text] : expected);
          if (!isOthers) continue;
          const amount = formatCurrency(Number(text), row.origin.currency);
          told.push(labelled(groupName(row, groupBy, type), t('management.rawBill.hasBill', { amount })));
        }
        if (told.length > 0) throw new Error(told.join('\n'));
      };
      await changeStored(
        ['billOverride', accountId, month, groupBy],
        async () => (await readList()).data?.override?.groups,
        now => {
          tellOfOthers(now);
          return mergedOverrides(now, typed, includes);
        },
        overrides => AccountService.setBillOverride(accountId, { timestamp: month, groupBy, overrides }),
      );
      if (await read.refresh()) settle(typed);
    },
    { saved: t('management.saveSuccess'), failed: t('management.saveFailed') },
  );
  return { read, rows, elsewhere, awaitsBill, unsaved, draft, edit, count: Object.keys(changes).length, save, saving };
}
