/*
 * Wraps a page in an error boundary that starts afresh on navigation and offers a button to a home
 * path.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useLocation, useNavigate } from 'react-router';
import { Boundary } from './Boundary.tsx';
import { Button } from './Button.tsx';

/** Around the routed page of a pane: going anywhere else clears a crash. */
export function PageErrorBoundary({ homeTo = '/', children }: { homeTo?: string; children?: ReactNode }) {
  const { t } = useTranslation('common');
  // Path and query together form the reset key, so a new query on the same path counts as going
  // elsewhere, while a new hash alone does not.
  const { pathname, search } = useLocation();
  const navigate = useNavigate();
  return (
    <Boundary
      resetKey={pathname + search}
      homeAction={
        <Button variant="outline" size="sm" onClick={() => void navigate(homeTo)}>
          {t('global.backToHome')}
        </Button>
      }
    >
      {children}
    </Boundary>
  );
}
