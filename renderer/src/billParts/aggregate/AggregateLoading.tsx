import { useTranslation } from 'react-i18next';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { ExplorerLoading } from '../cards/ExplorerLoading.tsx';

/** Heights of a brief's rows: figures, days, and what is unusual among them. */
const ROWS = ['h-[94px]', 'h-[336px]', 'h-[285px]'];

/** Holds the place of what several accounts cost, in brief or in an explorer. */
export function AggregateLoading({ explorer }: { explorer: boolean }) {
  const { t } = useTranslation('bills');
  if (explorer) return <ExplorerLoading />;
  return (
    <output aria-busy aria-label={t('loading')} className="@container">
      <div className="grid gap-3 @min-[860px]:grid-cols-2">
        {ROWS.flatMap(height =>
          ['left', 'right'].map(side => (
            <div key={`${height} ${side}`} className={`${height} rounded-card border border-border bg-card p-4`}>
              <Skeleton className="w-24" />
              <Skeleton className="mt-3 h-6 w-36 max-w-full" />
            </div>
          )),
        )}
      </div>
    </output>
  );
}
