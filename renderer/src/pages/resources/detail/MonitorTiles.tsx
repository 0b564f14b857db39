import { useTranslation } from 'react-i18next';
import type { InventoryResource, UtilMetric } from '#common/inventoryRecords.ts';
import { percentText } from '#common/percentText.ts';
import { type Accent, StatTiles, UtilStat } from './UtilStat.tsx';

const NONE = '—';

interface MonitorTile {
  label: string;
  value: string;
  /** Fills a bar, in percent. */
  pct?: number | undefined;
  accent?: Accent | undefined;
}

interface MonitorTilesProps {
  metrics: InventoryResource['metrics'];
  tiles: readonly MonitorTile[];
}

/** What was measured on a resource, or that nothing was. */
export function MonitorTiles({ metrics, tiles }: MonitorTilesProps) {
  const { t } = useTranslation('resource');
  if (!Object.values(metrics ?? {}).some(({ available }) => available)) {
    return <p className="text-caption text-muted-foreground">{t('detail.noMetrics')}</p>;
  }
  return (
    <StatTiles>
      {tiles.map(tile => (
        <UtilStat key={tile.label} muted={tile.value === NONE} {...tile} />
      ))}
    </StatTiles>
  );
}

/** A figure as text, or that there is none. */
export const figureText = (figure: UtilMetric | undefined, write: (figure: UtilMetric) => string): string =>
  figure?.available ? write(figure) : NONE;

/** The peak of a figure as text, or that there is none. */
export const peakText = (figure: UtilMetric | undefined, write: (max: number) => string): string =>
  figure?.available && figure.max !== undefined ? write(figure.max) : NONE;

/** The P95 of a figure in percent. */
export function percentTile(figure: UtilMetric | undefined): Pick<MonitorTile, 'value' | 'pct'> {
  const p95 = figure?.available ? figure.p95 : undefined;
  return p95 === undefined ? { value: NONE } : { value: percentText(p95), pct: p95 };
}
