import { ChevronRight } from 'lucide-react';
import { Fragment } from 'react';
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { Tabs, TabsList, TabsTrigger } from '#page/components/Tabs.tsx';

export interface PathPlace {
  label: string;
  onReturn: () => void;
}

interface DrillPathBarProps {
  /** Absent: the path starts with the first choice. */
  root?: PathPlace | undefined;
  picks: readonly PathPlace[];
  metric: Metric;
  onMetricChange: (metric: Metric) => void;
}

const METRICS: readonly Metric[] = ['invoice', 'payment'];

/** Where a drill stands, each place a way back, and which amount it shows. */
export function DrillPathBar({ root, picks, metric, onMetricChange }: DrillPathBarProps) {
  const { t } = useTranslation('bills');
  const places = root ? [root, ...picks] : picks;
  return (
    <div className="flex items-center justify-between gap-3">
      <div className="flex min-w-0 flex-wrap items-center gap-x-1">
        {places.map((place, at) => (
          // oxlint-disable-next-line react/no-array-index-key -- a place is its position; labels may repeat
          <Fragment key={at}>
            {at > 0 && <ChevronRight aria-hidden className="size-3.5 shrink-0 text-muted-foreground" />}
            <button
              type="button"
              title={place === root ? t('drill.backToRoot') : place.label}
              className="max-w-60 truncate rounded-[4px] px-2 py-0.5 text-caption font-medium transition-colors duration-150 hover:bg-accent"
              onClick={place.onReturn}
            >
              {place.label}
            </button>
          </Fragment>
        ))}
      </div>
      <Tabs value={metric} onValueChange={value => onMetricChange(value as Metric)}>
        <TabsList variant="segmented" aria-label={`${t('groupTable.invoice')} / ${t('groupTable.payment')}`}>
          {METRICS.map(each => (
            <TabsTrigger key={each} value={each} className="h-[22px] px-2">
              {t(`groupTable.${each}`)}
            </TabsTrigger>
          ))}
        </TabsList>
      </Tabs>
    </div>
  );
}
