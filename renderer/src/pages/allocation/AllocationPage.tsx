import { Plus, Split } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Navigate } from 'react-router';
import { useOwnDomains } from '#page/api/useOwnDomains.ts';
import { useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { Button } from '#page/components/Button.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { CreateDomainDialog } from './organisations/CreateDomainDialog.tsx';
import { allocationPath } from './organisations/openScope.ts';

/** The way into the section: the first organisation, or the offer to create one. */
export function AllocationPage() {
  const { t } = useTranslation('bills');
  useShellBreadcrumb([t('nav:sectionCost'), t('nav:allocation')]);
  const { data: domains, loading, cause, refresh } = useOwnDomains();
  const [creating, setCreating] = useState(false);
  if (loading) return <LoadingState label={t('loading')} />;
  if (domains?.[0]) return <Navigate replace to={allocationPath(domains[0].id)} />;
  // Whoever can't see what there is must not be asked to make it again.
  if (!domains) return <QueryErrorState error={cause} onRetry={refresh} />;
  return (
    <div className="grid min-h-[70vh] place-items-center">
      <div className="flex max-w-md flex-col items-center rounded-card border border-border bg-card px-8 py-9 text-center">
        <span className="mb-4 grid size-11 place-items-center rounded-card bg-brand/12 text-brand">
          <Split aria-hidden className="size-5" />
        </span>
        <h2 className="text-base font-semibold">{t('nav:allocation')}</h2>
        <p className="mt-1.5 mb-5 text-muted-foreground">{t('allocation.emptyDesc')}</p>
        <Button onClick={() => setCreating(true)}>
          <Plus aria-hidden />
          {t('allocation.createDomain')}
        </Button>
      </div>
      <CreateDomainDialog open={creating} onClose={() => setCreating(false)} />
    </div>
  );
}
