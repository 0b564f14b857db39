/*
 * Shows a server's outward traffic, with an optional trend, above the specification and cost of
 * its connection. The figures come from the opened detail where it has them and from the table row
 * otherwise. `capMbps` is worked out by the caller, which also bases its network verdicts on it,
 * so the cap shown here and those verdicts rest on the same number.
 */
import { useTranslation } from 'react-i18next';
import type { InventoryDetail, InventoryServer } from '#common/inventoryRecords.ts';
import { ChargeItems } from '../detail/ChargeItems.tsx';
import { ParallelTrend } from '../detail/MetricTrend.tsx';
import { SpecGrid } from '../detail/SpecGrid.tsx';
import { TrendToggle } from '../detail/TrendToggle.tsx';
import { StatTiles, UtilStat } from '../detail/UtilStat.tsx';
import { Zone, ZonePair } from '../detail/Zone.tsx';
import { avail, fmtBw } from './serverFacts.ts';

interface NetworkZonesProps {
  row: InventoryServer;
  detail: InventoryDetail;
  currency: string;
  /** 0 when nobody knows it. */
  capMbps: number;
}

/** How a server reaches the internet. */
export function NetworkZones({ row, detail, currency, capMbps }: NetworkZonesProps) {
  const { t } = useTranslation('resource');
  // The metrics of the detail replace those of the row as a whole; the two aren't merged, so a
  // metric missing from the detail isn't looked up in the row.
  const out = avail((detail.metrics ?? row.metrics)?.['netOutKbps']);
  // Where a server has several, the first one stands for all.
  const eip = detail.eips?.[0];
  const metricId = detail.trendMetricIds?.['net'];
  // With an EIP, its own charge type is the one that counts, and if that is missing a dash is
  // shown rather than the server's. Without one, the network's type is used, then the server's,
  // with empty text passed over.
  const chargeType = detail.hasEip ? eip?.chargeType : detail.netChargeType || row.chargeType;
  // Without a measured rate the tile shows a muted dash. The peak is left out if there is no
  // maximum, but a maximum of 0 is still shown. A cap of 0 adds the note and turns the cap's row
  // into a dash.
  return (
    <>
      <Zone title={t('detail.zoneUtil')} sub={t('detail.p95Last7d')}>
        <StatTiles>
          <UtilStat
            label={t('detail.bwOut')}
            value={out ? fmtBw(out.p95 ?? out.avg) : '—'}
            peak={out?.max === undefined ? undefined : fmtBw(out.max)}
            note={capMbps > 0 ? undefined : t('detail.bwNoCapNote')}
            muted={!out}
          />
        </StatTiles>
        {metricId && (
          <TrendToggle label={t('detail.showTrendBw')}>
            <ParallelTrend
              accountId={detail.accountId ?? ''}
              mrn={detail.mrn ?? ''}
              metricId={metricId}
              name={t('detail.bwOut')}
            />
          </TrendToggle>
        )}
      </Zone>
      <ZonePair>
        <Zone title={t('detail.zoneSpec')}>
          <SpecGrid
            rows={[
              [t('detail.netKind'), detail.hasEip ? t('detail.eipKind') : t('detail.fixedIpKind')],
              [t('detail.publicIp'), eip?.ipAddress || detail.publicIp || row.publicIp || '—'],
              [t('detail.chargeType'), chargeType || '—'],
              [t('detail.bwCap'), capMbps > 0 ? `${capMbps} Mbps` : '—'],
            ]}
          />
        </Zone>
        <Zone title={t('detail.zoneCost')} sub={t('detail.netBill')}>
          <ChargeItems cost={detail.netCost} currency={currency} />
        </Zone>
      </ZonePair>
    </>
  );
}
