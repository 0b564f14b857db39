/*
 * Lays out the panel of an opened load balancer. It first waits for the detail from
 * useInventoryDetail and shows DetailState until there is one. Then it combines both sources:
 * specs come mostly from the row, cost from the detail, and metrics and back-end counts from the
 * detail with the row as fallback.
 */
import { useTranslation } from 'react-i18next';
import type { InventoryLoadBalancer } from '#common/inventoryRecords.ts';
import { currencyOf } from '#common/money.ts';
import { useInventoryDetail } from '#page/api/useInventory.ts';
import { ChargeItems } from '../detail/ChargeItems.tsx';
import { DetailFrame, DetailState } from '../detail/DetailFrame.tsx';
import { MonitorTiles } from '../detail/MonitorTiles.tsx';
import { SpecGrid } from '../detail/SpecGrid.tsx';
import { TrendZone } from '../detail/TrendZone.tsx';
import { Zone, ZonePair } from '../detail/Zone.tsx';
import { backendsOf, metricVal, networkKey } from './lbFigures.ts';
import { LbMetricTrend } from './LbMetricTrend.tsx';
import { LbTypeBadge, lbTypeText } from './LbTypeBadge.tsx';

/** An opened load balancer: what it is, what it costs and how much goes through it. */
export function LbDetailPanel({ row }: { row: InventoryLoadBalancer }) {
  // The hooks have to run before the early return below, since React needs them in the same order
  // on every render.
  const { t } = useTranslation('resource');
  const { data: detail, loading, cause, refresh } = useInventoryDetail('lb', row.id);
  // Tests for data and not for loading, so a detail that is already there stays on screen during a
  // refresh. Past this line detail is defined.
  if (!detail) return <DetailState loading={loading} error={cause} onRetry={refresh} />;

  // The row's metrics are used only if the detail has none at all; a single metric the detail
  // lacks is not filled in.
  const metrics = detail.metrics ?? row.metrics ?? {};
  const currency = currencyOf(detail, row);
  // The two counts fall back separately, so the total may come from the detail and the available
  // count from the row. A 0 in the detail is kept, because ?? passes over only null and undefined.
  const backends = backendsOf({
    backendTotal: detail.backendTotal ?? row.backendTotal,
    backendAvailable: detail.backendAvailable ?? row.backendAvailable,
  });
  // A missing metric gives undefined, which both the check below and metricVal accept.
  const healthy = metrics['healthyHost'];
  // Rounds as metricVal does, so the accent matches the text: a maximum of 0.4 shows as 0 and
  // turns orange, 0.6 shows as 1 and doesn't. A metric that is missing or unavailable gets no
  // accent, since it says nothing about the hosts.
  const noneHealthy = healthy?.available === true && healthy.max !== undefined && Math.round(healthy.max) === 0;
  // A load balancer that isn't active passes an empty list even if the detail has trend metrics.
  const trends = row.active ? (detail.trendMetrics ?? []) : [];
  return (
    <DetailFrame cost={detail.cost} currency={currency} aside={<LbTypeBadge code={row.lbType} large />} note>
      <ZonePair>
        <Zone title={t('detail.zoneSpec')}>
          <SpecGrid
            rows={[
              [t('detail.lbType'), row.lbType ? lbTypeText(row.lbType, t) : '—'],
              [t('detail.address'), row.address || '—'],
              [t('detail.addressTypeLabel'), row.addressType ? t(networkKey(row.addressType)) : '—'],
              [t('detail.spec'), row.spec || '—'],
              [t('detail.lbBackend'), backends.text],
              [t('detail.region'), row.regionName || row.regionCode],
              [t('detail.chargeType'), row.chargeType || '—'],
              [t('detail.vpc'), row.vpcId || '—'],
            ]}
          />
        </Zone>
        <Zone title={t('detail.zoneCost')} sub={t('detail.lbBill')}>
          <ChargeItems cost={detail.cost} currency={currency} />
        </Zone>
      </ZonePair>
      <Zone title={t('detail.zoneMonitor')} sub={t('detail.last7dPeak')}>
        <MonitorTiles
          metrics={metrics}
          tiles={[
            { label: t('detail.lbActiveConn'), value: metricVal(metrics['activeConn']) },
            { label: t('detail.lbQps'), value: metricVal(metrics['qps'], { decimals: 1 }) },
            { label: t('detail.lbInKbps'), value: metricVal(metrics['inKbps'], { decimals: 1, suffix: ' Kbps' }) },
            { label: t('detail.lbOutKbps'), value: metricVal(metrics['outKbps'], { decimals: 1, suffix: ' Kbps' }) },
            {
              label: t('detail.lbHealthyHost'),
              value: metricVal(healthy),
              accent: noneHealthy ? 'orange' : undefined,
            },
            { label: t('detail.lbLcu'), value: metricVal(metrics['lcu'], { decimals: 2 }) },
          ]}
        />
      </Zone>
      <TrendZone metrics={trends} accountId={detail.accountId} mrn={row.mrn} Trend={LbMetricTrend} />
    </DetailFrame>
  );
}
