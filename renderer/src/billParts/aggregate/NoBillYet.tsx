import { useTranslation } from 'react-i18next';
import { labelled } from '#page/config/labelled.ts';
import type { BriefAccount } from './BriefAccount.ts';

/** Names the accounts of a total for which the engine has no bill yet. */
export function NoBillYet({ accounts }: { accounts: readonly Pick<BriefAccount, 'name' | 'noData'>[] }) {
  const { t } = useTranslation('bills');
  const names = new Set(accounts.flatMap(({ name, noData }) => (noData ? name : [])));
  if (names.size === 0) return null;
  const text = labelled(t('allocation.billUnavailable'), [...names].join(', '));
  return (
    <div title={text} className="line-clamp-2 text-caption wrap-anywhere text-muted-foreground">
      {text}
    </div>
  );
}
