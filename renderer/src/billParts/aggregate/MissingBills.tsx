import { useTranslation } from 'react-i18next';
import { labelled } from '#page/config/labelled.ts';

/** Names the accounts whose bills a total lacks, as `useMissingBills` finds them. */
export function MissingBills({ accounts }: { accounts: readonly string[] }) {
  const { t } = useTranslation('budget');
  if (accounts.length === 0) return null;
  const text = labelled(t('budget.billsMissing'), accounts.join(', '));
  return (
    <div title={text} className="line-clamp-2 text-caption text-warning-ink wrap-anywhere">
      {text}
    </div>
  );
}
