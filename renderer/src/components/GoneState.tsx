import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import { buttonVariants } from './Button.tsx';
import { StatePanel } from './StatePanel.tsx';

/** What an open view becomes when somebody deletes what it shows, with the way on from there. */
export function GoneState({ to, children }: { to: string; children: ReactNode }) {
  const { t } = useTranslation('common');
  return (
    <StatePanel
      kind="not-found"
      variant="page"
      title={t('state.gone')}
      description=""
      action={
        <Link to={to} className={buttonVariants({ variant: 'outline', size: 'sm' })}>
          {children}
        </Link>
      }
    />
  );
}
