import { useTranslation } from 'react-i18next';
import type { TimePeriod } from '#common/billRecords.ts';
import { distinctNames } from '#common/distinctNames.ts';
import { isWholeMonths } from '#common/period.ts';
import { cn } from '#page/components/classNames.ts';
import { labelled } from '#page/config/labelled.ts';
import { begunWithin, billedMonths } from './billedMonths.ts';
import type { BriefAccount } from './BriefAccount.ts';
import { useBillsToCome } from './useBillsToCome.ts';
import { isExpected } from './useMissingBills.ts';

interface MissingBillsProps {
  accounts: readonly string[];
  /** What the total is made of, each month by itself: tells which of them no sync completes. */
  bills?: readonly BriefAccount[];
}

/** Names the accounts whose bills a total lacks, as `useMissingBills` finds them. */
export function MissingBills({ accounts, bills = [] }: MissingBillsProps) {
  const { t } = useTranslation('budget');
  const cut = bills
    .filter(bill => bill.isCutByLock && isExpected(bill))
    .map(({ timestamp = '' }) => timestamp.slice(0, 7));
  const month = [...new Set(cut)].sort().join(', ');
  return (
    <>
      <AccountsNote label={t('budget.billsMissing')} accounts={accounts} className="text-warning-ink" />
      {month !== '' && <div className="text-caption text-warning-ink">{t('budget.lockedEarly', { month })}</div>}
    </>
  );
}

interface BilledMonthsProps extends TimePeriod {
  /** What the total is made of, each month by itself. */
  bills: readonly BriefAccount[];
}

/**
 * Says of how many months a total is whose first ones had no bills yet, and which accounts' bills begin after others': it would
 * pass for what all of them cost in all of that time.
 */
export function BilledMonths({ bills, start, end }: BilledMonthsProps) {
  const { t } = useTranslation('bills');
  const count = billedMonths(bills, { start, end });
  const unit = t('billOverview.briefView.months');
  return (
    <>
      {count !== undefined && (
        <div className="text-caption text-muted-foreground">{t('billOverview.briefView.total', { count, unit })}</div>
      )}
      {isWholeMonths(start, end) && <BillsSince accounts={begunWithin(bills)} />}
    </>
  );
}

interface BillsToComeProps {
  accounts: Parameters<typeof useBillsToCome>[0];
  /** The last day of the time that is shown. */
  end: string;
  days?: Parameters<typeof useBillsToCome>[2];
}

/** Names the accounts whose last bills of a time that is just over are still to come. */
export function BillsToCome({ accounts, end, days }: BillsToComeProps) {
  const { t } = useTranslation('budget');
  const names = useBillsToCome(accounts, end, days);
  return <AccountsNote label={t('budget.billsToCome')} accounts={names} className="text-muted-foreground" />;
}

/**
 * Names the months of which somebody has entered what is paid, and of several accounts also whose: the rest would pass for a credit
 * of the provider's.
 */
export function EnteredPayments({ bills }: { bills: readonly Partial<BriefAccount>[] }) {
  const { t } = useTranslation('bills');
  const accounts = bills.map(({ id = '', accountId = id, name = '', timestamp = '', payment }) => ({
    id: accountId,
    name,
    month: timestamp.slice(0, 7),
    isEntered: payment?.curr?.overridden,
  }));
  const names = distinctNames(accounts);
  const entered = Map.groupBy(
    accounts.filter(({ isEntered }) => isEntered),
    ({ id }) => id,
  );
  const notes = Array.from(entered, ([id, own]) => {
    const months = [...new Set(own.map(({ month }) => month))].sort().join(', ');
    return names.size > 1 ? `${names.get(id)} (${months})` : months;
  });
  return <AccountsNote label={t('allocation.overridden')} accounts={notes} className="text-muted-foreground" />;
}

/** Names the accounts of which only a part is in a total, since no more of them is shared. */
export function SharedInPart({ accounts }: { accounts: readonly string[] }) {
  const { t } = useTranslation('sharing');
  return <AccountsNote label={t('scoped')} accounts={accounts} className="text-muted-foreground" />;
}

/** Names the accounts of whose time before a range nothing, or only the end, is known, each with its first bill. */
export function BillsSince({ accounts }: { accounts: readonly string[] }) {
  const { t } = useTranslation('bills');
  return <AccountsNote label={t('aggregateBrief.billsSince')} accounts={accounts} className="text-muted-foreground" />;
}

interface AccountsNoteProps {
  label: string;
  accounts: readonly string[];
  className: string;
}

function AccountsNote({ label, accounts, className }: AccountsNoteProps) {
  if (accounts.length === 0) return null;
  const text = labelled(label, accounts.join(', '));
  return (
    <div title={text} className={cn('line-clamp-2 text-caption wrap-anywhere', className)}>
      {text}
    </div>
  );
}
