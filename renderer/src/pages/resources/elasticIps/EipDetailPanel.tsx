/*
 * Lays out the panel of an opened EIP from two sources: the row of the list, which is there at
 * once, and the detail that useInventoryDetail fetches for it. Specs and verdicts come from the
 * row, the cost and the trends from the detail. Metrics and currency can draw on either, so the
 * panel needs no early return while the detail is undefined.
 */
import { useTranslation } from 'react-i18next';
import type { InventoryElasticIp, UtilMetric } from '#common/inventoryRecords.ts';
import { currencyOf } from '#common/money.ts';
import { fmtBits, fmtBytes } from '#common/resourceUnits.ts';
import { useInventoryDetail } from '#page/api/useInventory.ts';
import { verdictsOf } from '../cells/verdictsOf.ts';
import { CostZone } from '../detail/CostZone.tsx';
import { DetailFrame } from '../detail/DetailFrame.tsx';
import { figureText, MonitorTiles, peakText, percentTile } from '../detail/MonitorTiles.tsx';
import { SpecGrid } from '../detail/SpecGrid.tsx';
import { TrendZone } from '../detail/TrendZone.tsx';
import { Zone, ZonePair } from '../detail/Zone.tsx';
import { FLAG_TONE } from './eipFlags.ts';
import { EipMetricTrend } from './EipMetricTrend.tsx';

/**
 * Traffic rates are judged by their peak, with fmtBits doing the formatting.
 */
const bitsPeak = (figure?: UtilMetric) => peakText(figure, fmtBits);
/**
 * A volume adds up over the period, so this takes the sum where the rates take the peak.
 */
const trafficSum = (figure?: UtilMetric) => figureText(figure, ({ sum }) => fmtBytes(sum));

/** An opened address: what it is attached to, what it costs and how much goes through it. */
export function EipDetailPanel({ row }: { row: InventoryElasticIp }) {
  const { t } = useTranslation('resource');
  // The refresh returned here goes to CostZone as its retry.
  const { data: detail, loading, refresh } = useInventoryDetail('eip', row.id);
  // The metrics of the detail replace those of the row as a whole; the two are not merged, so an
  // empty object in the detail wins too. The last fallback keeps the lookups below from failing
  // when neither has any.
  const metrics = detail?.metrics ?? row.metrics ?? {};
  const currency = currencyOf(detail, row);
  // Joins the label with the translated word for a peak, to tell such a tile from the totals below
  // it.
  const peak = (label: string) => `${label} · ${t('detail.peak')}`;
  const total = (label: string) => `${label} · ${t('detail.total')}`;
  return (
    <DetailFrame
      cost={detail?.cost}
      currency={currency}
      loading={loading}
      verdicts={verdictsOf(t, row.flags, FLAG_TONE)}
      note
    >
      <ZonePair>
        <Zone title={t('detail.zoneSpec')}>
          <SpecGrid
            rows={[
              [t('detail.bandwidth'), row.bandwidthMbps ? `${row.bandwidthMbps} Mbps` : '—'],
              [t('detail.attachedTo'), row.attachedTo || t('detail.eipIdle')],
              [t('detail.publicIp'), row.publicIp || '—'],
              [t('detail.chargeType'), row.chargeType || '—'],
              [t('detail.region'), row.regionName || row.regionCode],
            ]}
          />
        </Zone>
        <CostZone sub={t('detail.eipBill')} detail={detail} currency={currency} loading={loading} onRetry={refresh} />
      </ZonePair>
      <Zone title={t('detail.zoneMonitor')} sub={t('detail.last7d')}>
        <MonitorTiles
          metrics={metrics}
          tiles={[
            { label: `${t('detail.eipOutRatePct')} · P95`, ...percentTile(metrics['outRatePct']) },
            { label: peak(t('detail.eipOutBits')), value: bitsPeak(metrics['outBits']) },
            { label: peak(t('detail.eipInBits')), value: bitsPeak(metrics['inBits']) },
            { label: total(t('detail.eipOutTraffic')), value: trafficSum(metrics['outTraffic']) },
            { label: total(t('detail.eipInTraffic')), value: trafficSum(metrics['inTraffic']) },
          ]}
        />
      </Zone>
      <TrendZone
        metrics={detail?.trendMetrics}
        accountId={detail?.accountId}
        mrn={detail?.mrn || row.mrn}
        Trend={EipMetricTrend}
      />
    </DetailFrame>
  );
}
