/*
 * Lays out a drill column: the menu on top, below it the entries with a button to view all of
 * them, or the children where there are no entries. It holds no state, so choices and the wish to
 * see everything go straight to the callbacks.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { DrillEntryList } from './DrillEntryList.tsx';
import type { DrillEntry } from './drillSteps.ts';

interface K8sDrillColumnProps {
  /** Chooses what the column shows. */
  menu: ReactNode;
  /**
   * Neither sorted nor cut here; the number on the button is the length of this list.
   */
  entries: readonly DrillEntry[];
  currency: string;
  picked?: string | null;
  onPick?: (value: string) => void;
  /**
   * Can't be called from an empty column, since the button comes with the list.
   */
  onViewAll: () => void;
  /** Stands in the place of entries where there are none. */
  children: ReactNode;
}

export function K8sDrillColumn({ menu, entries, currency, picked, onPick, onViewAll, children }: K8sDrillColumnProps) {
  const { t } = useTranslation('k8s');
  return (
    <section className="min-w-0">
      <div className="flex h-7 items-center pb-1">{menu}</div>
      {entries.length > 0 ? (
        <>
          <DrillEntryList entries={entries} currency={currency} picked={picked} onPick={onPick} />
          <button
            type="button"
            className="mt-0.5 rounded-[4px] px-2 py-0.5 text-caption text-muted-foreground transition-colors duration-150 hover:text-foreground"
            onClick={onViewAll}
          >
            {t('drill.viewAll', { count: entries.length })}
          </button>
        </>
      ) : (
        <div className="px-2 py-1.5 text-caption text-muted-foreground">{children}</div>
      )}
    </section>
  );
}
