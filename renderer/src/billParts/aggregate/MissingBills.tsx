import { useTranslation } from 'react-i18next';
import { labelled } from '#page/config/labelled.ts';
import type { BriefAccount } from './BriefAccount.ts';
import { useMissingBills } from './useMissingBills.ts';

interface MissingBillsProps {
  accounts: readonly BriefAccount[];
  /** Their bills of each month, where there are several. */
  months?: readonly BriefAccount[];
  /** The last day of their bills' period. */
  end: string;
}

/** Names the accounts whose bills a total lacks for longer than any are late. */
export function MissingBills({ accounts, months, end }: MissingBillsProps) {
  const { t } = useTranslation('budget');
  const lacking = useMissingBills(accounts, end, months);
  if (lacking.length === 0) return null;
  const text = labelled(t('budget.billsMissing'), lacking.join(', '));
  return (
    <div title={text} className="line-clamp-2 text-caption text-warning-ink wrap-anywhere">
      {text}
    </div>
  );
}
