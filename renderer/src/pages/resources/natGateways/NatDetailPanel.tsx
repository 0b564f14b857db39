/*
 * Shows one gateway's specification, bill, monitoring figures and metric trends inside a shared
 * frame. The table row supplies identity and specification, while a request keyed by the row's id
 * adds cost, trend data and possibly newer metrics. Metrics fall back to those of the row, so the
 * tiles have something to read before the request answers. Small formatters turn each figure into
 * a peak, a total or a percentile tile.
 */
import { useTranslation } from 'react-i18next';
import type { InventoryNatGateway, UtilMetric } from '#common/inventoryRecords.ts';
import { currencyOf } from '#common/money.ts';
import { useInventoryDetail } from '#page/api/useInventory.ts';
import { verdictsOf } from '../cells/verdictsOf.ts';
import { CostZone } from '../detail/CostZone.tsx';
import { DetailFrame } from '../detail/DetailFrame.tsx';
import { figureText, MonitorTiles, peakText, percentTile } from '../detail/MonitorTiles.tsx';
import { SpecGrid } from '../detail/SpecGrid.tsx';
import { TrendZone } from '../detail/TrendZone.tsx';
import { Zone, ZonePair } from '../detail/Zone.tsx';
import { FLAG_TONE } from './natFlags.ts';
import { NatMetricTrend } from './NatMetricTrend.tsx';
import { throughputText } from './throughputText.ts';

/**
 * Connection counts are shown whole: a peak of 812.6 becomes 813.
 */
const connPeak = (figure?: UtilMetric) => peakText(figure, max => String(Math.round(max)));
/**
 * Errors and dropped sessions matter as totals over the period, so this reads `sum` and not the
 * peak. A figure without a sum gives 0.
 */
const cntTotal = (figure?: UtilMetric) => figureText(figure, ({ sum = 0 }) => String(Math.round(sum)));
const bpsPeak = (figure?: UtilMetric) => peakText(figure, throughputText);

/** An opened gateway: what it is, what it costs and how busy it is. */
export function NatDetailPanel({ row }: { row: InventoryNatGateway }) {
  const { t } = useTranslation('resource');
  // `refresh` is passed to the cost zone below as its retry action.
  const { data: detail, loading, refresh } = useInventoryDetail('nat', row.id);
  // The detail's metrics win over the row's as a whole; the two sets are not merged key by key.
  // The final empty object keeps the lookups by metric name below from failing when neither source
  // has metrics.
  const metrics = detail?.metrics ?? row.metrics ?? {};
  const currency = currencyOf(detail, row);
  // Peaks and totals carry a suffix, since the tiles mix both with P95 values and a bare number
  // would not tell which it is.
  const peak = (label: string) => `${label} · ${t('detail.peak')}`;
  const total = (label: string) => `${label} · ${t('detail.total')}`;
  // Verdicts and the specification grid read only `row`, so their content does not depend on the
  // request. `TrendZone` gets undefined metrics and account id until the detail arrives, though
  // its `mrn` is already known from the row.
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
              [t('detail.natGateway'), row.name || row.nativeId],
              [t('detail.natType'), row.natType || '—'],
              [t('detail.natNetworkType'), row.networkType || '—'],
              [t('detail.chargeType'), row.chargeType || '—'],
              [t('detail.natBoundEip'), String(row.boundEipNum ?? 0)],
              [t('detail.vpc'), row.vpcId || '—'],
              [t('detail.region'), row.regionName || row.regionCode],
            ]}
          />
        </Zone>
        <CostZone sub={t('detail.natBill')} detail={detail} currency={currency} loading={loading} onRetry={refresh} />
      </ZonePair>
      <Zone title={t('detail.zoneMonitor')} sub={t('detail.last7d')}>
        <MonitorTiles
          metrics={metrics}
          tiles={[
            { label: `${t('detail.natConnWaterPct')} · P95`, ...percentTile(metrics['connWaterPct']) },
            { label: peak(t('detail.natConnActive')), value: connPeak(metrics['connActive']) },
            { label: `${t('detail.natNewConnWaterPct')} · P95`, ...percentTile(metrics['newConnWaterPct']) },
            { label: peak(t('detail.natNewConn')), value: connPeak(metrics['newConn']) },
            { label: peak(t('detail.natThroughput')), value: bpsPeak(metrics['throughput']) },
            { label: total(t('detail.natPortAllocErr')), value: cntTotal(metrics['portAllocErr']) },
            { label: total(t('detail.natSessionDrop')), value: cntTotal(metrics['sessionDrop']) },
          ]}
        />
      </Zone>
      <TrendZone metrics={detail?.trendMetrics} accountId={detail?.accountId} mrn={row.mrn} Trend={NatMetricTrend} />
    </DetailFrame>
  );
}
