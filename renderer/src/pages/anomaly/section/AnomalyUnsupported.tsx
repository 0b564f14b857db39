import { Cloud, TriangleAlert } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { ScopeOnly } from '../ScopeOnly.tsx';

/** All accounts together have no usual course that a day could stray from. */
export function AnomalyUnsupported() {
  const { t } = useTranslation('bills');
  return (
    <ScopeOnly
      logo={
        <span className="grid size-7 shrink-0 place-items-center rounded-full bg-info/12 text-info">
          <Cloud aria-hidden className="size-4" />
        </span>
      }
      name={t('scope.allAccounts')}
    >
      <div className="flex min-h-[40vh] items-center justify-center">
        <div className="flex max-w-xl flex-col items-center rounded-card border border-border bg-card px-8 py-8 text-center">
          <TriangleAlert aria-hidden className="mb-3 size-6 text-warning" />
          <h2 className="text-title font-semibold">{t('anomaly.pbillUnsupportedTitle')}</h2>
          <p className="mt-1 text-balance text-muted-foreground">{t('anomaly.pbillUnsupportedDesc')}</p>
        </div>
      </div>
    </ScopeOnly>
  );
}
