import { useTranslation } from 'react-i18next';
import { distinctNames } from '#common/distinctNames.ts';
import { isAwaited, LATEST_BILLS } from '#common/estimates.ts';
import { addDays } from '#common/period.ts';
import { useToday } from '#page/components/useToday.ts';
import { labelled } from '#page/config/labelled.ts';
import { useStoppedAccounts } from '../slice/useLateAccounts.ts';
import type { BriefAccount } from './BriefAccount.ts';

interface MissingBillsProps {
  accounts: readonly BriefAccount[];
  /** The last day of their bills' period. */
  end: string;
}

/** Names the accounts whose bills a total lacks for longer than any are late, as where a sync has stopped. */
export function MissingBills({ accounts, end }: MissingBillsProps) {
  const { t } = useTranslation('budget');
  const own = accounts.map(account => ({ ...account, id: account.accountId ?? account.id }));
  const awaited = own.filter(isAwaited).map(({ id }) => id);
  const isOver = end < addDays(useToday(), -LATEST_BILLS);
  const stopped = useStoppedAccounts(!isOver && awaited.length > 0);
  const lacking = new Set(awaited.filter(id => isOver || stopped?.has(id)));
  if (lacking.size === 0) return null;
  const names = distinctNames(own);
  const text = labelled(t('budget.billsMissing'), Array.from(lacking, id => names.get(id)).join(', '));
  return (
    <div title={text} className="line-clamp-2 text-caption text-warning-ink wrap-anywhere">
      {text}
    </div>
  );
}
