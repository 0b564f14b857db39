/*
 * Draws one column of a drill: a header line and below it a spinner, an error, the list of values
 * or a note that there are none. It keeps no state of its own. Entries and loading state arrive in
 * `data`, the chosen value in `picked`, and each click goes up through a callback, after which the
 * parent passes new props.
 */
import { Cloud } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { formatCurrency } from '#common/money.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { Spinner } from '#page/components/Spinner.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { DrillEntries } from './DrillEntries.tsx';
import type { DrillColumnData } from './useDrillColumns.ts';

export type ScopeKind = 'resource' | 'usage';

interface DrillColumnProps {
  data: DrillColumnData;
  /**
   * The key of the chosen entry; null while the column has no choice.
   */
  picked: string | null;
  metric: Metric;
  currency: string;
  /** Chooses the dimension; absent: the column tells accounts apart. */
  dimMenu?: ReactNode;
  /** What can be opened of the scope that the column takes apart. */
  scopes: readonly ScopeKind[];
  onPick: (key: string) => void;
  onOpenScope: (kind: ScopeKind) => void;
  /**
   * Can be reached only with a dimension menu and at least one entry; the column of accounts
   * doesn't offer it.
   */
  onViewAll: () => void;
}

const quietButton =
  'rounded-[4px] text-caption text-muted-foreground transition-colors duration-150 hover:text-foreground';

export function DrillColumn({
  data,
  picked,
  metric,
  currency,
  dimMenu,
  scopes,
  onPick,
  onOpenScope,
  onViewAll,
}: DrillColumnProps) {
  const { t } = useTranslation('bills');
  const { entries, loading, error, retry } = data;
  // The net sum of the entries, which is also the whole that DrillEntries takes shares of.
  // Negative costs lower it: 6, 3 and -1 come to 8.
  const total = entries.reduce((sum, { cost }) => sum + cost, 0);
  // The order of the cases matters. Loading hides everything else, and an error takes the place of
  // the list only while there are no entries, so a failure that comes with entries leaves them
  // readable. The buttons for scopes and for all rows depend on `dimMenu`, since without it the
  // column tells accounts apart.
  return (
    <section className="min-w-0" aria-busy={loading}>
      <div className="flex h-7 items-center justify-between gap-3">
        {dimMenu ?? (
          <span className="flex items-center gap-1.5 pl-2 text-caption font-medium">
            <Cloud aria-hidden className="size-3.5 text-muted-foreground" />
            {t('group.account')}
          </span>
        )}
        {dimMenu && scopes.length > 0 && (
          <span className="flex shrink-0 gap-2.5 pr-[9px]">
            {scopes.map(kind => (
              <button key={kind} type="button" className={quietButton} onClick={() => onOpenScope(kind)}>
                {t(kind === 'resource' ? 'drill.resources' : 'drill.usage')}
              </button>
            ))}
          </span>
        )}
      </div>
      {loading ? (
        <div className="flex items-center gap-2 px-2 py-1.5 text-caption text-muted-foreground">
          <Spinner className="size-3.5" />
          {t('loading')}
        </div>
      ) : error && !entries.length ? (
        <StatePanel
          variant="inline"
          kind="error"
          title={errorMessage(error) ?? t('drill.empty')}
          onRetry={retry}
          className="px-2 py-1.5 text-caption"
        />
      ) : entries.length ? (
        <>
          <div className="tnum flex justify-between gap-2 pr-[9px] pb-0.5 pl-2 text-caption text-muted-foreground">
            <span>{t('drill.itemCount', { count: entries.length })}</span>
            <span>{formatCurrency(total, currency)}</span>
          </div>
          <DrillEntries
            entries={entries}
            total={total}
            picked={picked}
            metric={metric}
            currency={currency}
            onPick={onPick}
          />
          {dimMenu && (
            <button type="button" className={`${quietButton} mt-0.5 px-1 py-0.5`} onClick={onViewAll}>
              {t('drill.viewAll', { count: entries.length })}
            </button>
          )}
        </>
      ) : (
        <div className="px-2 py-1.5 text-caption text-muted-foreground">{t('drill.empty')}</div>
      )}
    </section>
  );
}
