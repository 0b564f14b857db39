import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import { Button, buttonVariants } from './Button.tsx';
import { StatePanel } from './StatePanel.tsx';

interface GoneStateProps {
  /** The way on from there: an address, or a step back within the view. */
  to: string | (() => void);
  children: ReactNode;
}

/** What an open view becomes when somebody deletes what it shows. */
export function GoneState({ to, children }: GoneStateProps) {
  const { t } = useTranslation('common');
  return (
    <StatePanel
      kind="not-found"
      variant="page"
      title={t('state.gone')}
      description=""
      action={
        typeof to === 'string' ? (
          <Link to={to} className={buttonVariants({ variant: 'outline', size: 'sm' })}>
            {children}
          </Link>
        ) : (
          <Button variant="outline" size="sm" onClick={to}>
            {children}
          </Button>
        )
      }
    />
  );
}
