import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';

const KINDS = {
  accounts: { text: 'empty.noAccounts', action: 'empty.goToAccounts', to: '/accounts' },
  domains: { text: 'empty.noDomains', action: 'empty.goToAllocation', to: '/allocation' },
} as const;

/** Stands in a picker while there is nothing to choose, and leads to where the first one is made. */
export function NoneYet({ of }: { of: keyof typeof KINDS }) {
  const { t } = useTranslation('bills');
  const { text, action, to } = KINDS[of];
  return (
    <span className="flex flex-col items-center gap-1">
      {t(text)}
      <Link to={to} className="font-medium text-brand hover:underline">
        {t(action)}
      </Link>
    </span>
  );
}
