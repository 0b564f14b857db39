/*
 * Shows the places of a drill from its root to the latest choice as a row of buttons, and beside
 * them a switch between the two amounts. Both the path and the metric belong to the parent: a
 * click calls the place's own `onReturn` or `onMetricChange`.
 */
import { ChevronRight } from 'lucide-react';
import { Fragment } from 'react';
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { SegmentedSwitch } from '#page/components/SegmentedSwitch.tsx';

export interface PathPlace {
  label: string;
  onReturn: () => void;
}

interface DrillPathBarProps {
  root: PathPlace;
  picks: readonly PathPlace[];
  metric: Metric;
  onMetricChange: (metric: Metric) => void;
}

/**
 * Also the order of the options in the switch.
 */
const METRICS: readonly Metric[] = ['invoice', 'payment'];

/** Where a drill stands, each place a way back, and which amount it shows. */
export function DrillPathBar({ root, picks, metric, onMetricChange }: DrillPathBarProps) {
  const { t } = useTranslation('bills');
  // The root is told from the choices by identity, and its tooltip says what the click does. The
  // others repeat their label there, since a long one is cut off. Places are keyed by position
  // because labels may coincide.
  return (
    <div className="flex items-center justify-between gap-3">
      <div className="flex min-w-0 flex-wrap items-center gap-x-1">
        {[root, ...picks].map((place, at) => (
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
      <SegmentedSwitch
        value={metric}
        onChange={onMetricChange}
        options={METRICS.map(each => ({ value: each, label: t(`groupTable.${each}`) }))}
        ariaLabel={`${t('groupTable.invoice')} / ${t('groupTable.payment')}`}
        optionClassName="h-[22px] px-2"
      />
    </div>
  );
}
