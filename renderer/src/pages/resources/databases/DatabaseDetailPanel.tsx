/*
 * Draws an opened database once its detail has arrived; until then DetailState takes the whole
 * panel. After that the usage figures, cost and trend ids come from the detail, while the
 * specification and flags still come from the list row. The flags serve twice, as verdicts at the
 * top and as colouring for the usage tiles.
 */
import { useTranslation } from 'react-i18next';
import type { InventoryDatabase } from '#common/inventoryRecords.ts';
import { currencyOf } from '#common/money.ts';
import { useInventoryDetail } from '#page/api/useInventory.ts';
import { verdictsOf } from '../cells/verdictsOf.ts';
import { ChargeItems } from '../detail/ChargeItems.tsx';
import { DetailFrame, DetailState } from '../detail/DetailFrame.tsx';
import { SpecGrid } from '../detail/SpecGrid.tsx';
import { TrendToggle } from '../detail/TrendToggle.tsx';
import { ComputeUtilisation, StatTiles, Utilisation } from '../detail/UtilStat.tsx';
import { Zone, ZonePair } from '../detail/Zone.tsx';
import { FLAG_TONE } from './databaseFlags.ts';
import { DbTrend } from './DbTrend.tsx';

/** An opened database: how much of it is used, what it is and what it costs. */
export function DatabaseDetailPanel({ row }: { row: InventoryDatabase }) {
  const { t } = useTranslation('resource');
  const { data: detail, loading, cause, refresh } = useInventoryDetail('rds', row.id);
  // Returning here is what lets the code below read detail without checks. A failed load ends here
  // too, with its cause and a retry.
  if (!detail) return <DetailState loading={loading} error={cause} onRetry={refresh} />;

  // The row's metrics step in only when the detail has none at all; single missing figures are not
  // filled in.
  const metrics = detail.metrics ?? row.metrics;
  // An empty list instead of undefined, because includes is called on it below for the disk tile's
  // accent.
  const flags = row.flags ?? [];
  const currency = currencyOf(detail, row);
  // The trend toggle needs these ids and an active row; without either it is left out.
  const { trendMetricIds } = detail;
  // Missing parts are handled differently: an engine without a version shows the engine alone, and
  // a dash appears only when both are absent. Missing cores, memory or storage read as 0. A
  // storage of 100 with the type "ssd" gives "100 GB · ssd", and without a type just "100 GB".
  return (
    <DetailFrame cost={detail.cost} currency={currency} verdicts={verdictsOf(t, flags, FLAG_TONE)} note>
      <Zone title={t('detail.zoneUtil')} sub={t('detail.p95Last7d')}>
        <StatTiles>
          <ComputeUtilisation metrics={metrics} flags={flags} />
          <Utilisation
            label={t('detail.diskUsage')}
            sub={t('detail.capacity')}
            figure={metrics?.['diskUtil']}
            accent={flags.includes('storageHigh') ? 'orange' : undefined}
          />
          <Utilisation label={t('detail.iopsUtil')} sub={t('detail.instanceLevel')} figure={metrics?.['iopsUtil']} />
        </StatTiles>
        {trendMetricIds && row.active && (
          <TrendToggle label={t('detail.showTrendDb')}>
            <DbTrend accountId={detail.accountId ?? ''} mrn={detail.mrn ?? ''} ids={trendMetricIds} />
          </TrendToggle>
        )}
      </Zone>
      <ZonePair>
        <Zone title={t('detail.zoneSpec')}>
          <SpecGrid
            rows={[
              [t('detail.engine'), [row.engine, row.engineVersion].filter(Boolean).join(' ') || '—'],
              [t('detail.spec'), row.class || '—'],
              [`CPU / ${t('detail.memShort')}`, `${row.cpuCores ?? 0} ${t('detail.core')} / ${row.memGB ?? 0} GB`],
              [t('detail.storage'), `${row.storageGB ?? 0} GB${row.storageType ? ` · ${row.storageType}` : ''}`],
              [t('detail.category'), row.category || '—'],
              [t('detail.zone'), row.zone || row.regionName || '—'],
              [t('detail.chargeType'), row.chargeType || '—'],
            ]}
          />
        </Zone>
        <Zone title={t('detail.zoneCost')} sub={t('detail.rdsBill')}>
          <ChargeItems cost={detail.cost} currency={currency} />
        </Zone>
      </ZonePair>
    </DetailFrame>
  );
}
