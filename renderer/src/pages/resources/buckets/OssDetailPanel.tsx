/*
 * Draws an opened bucket from two sources: the list row, there from the start, and the detail that
 * useInventoryDetail fetches. Specification, size and storage tiers come from the row, so they
 * show while the detail loads; cost and trends wait for the detail. The figures of the month start
 * with the row's metrics and switch to the detail's once it has some.
 */
import { useTranslation } from 'react-i18next';
import type { InventoryBucket } from '#common/inventoryRecords.ts';
import { currencyOf } from '#common/money.ts';
import { fmtBytes } from '#common/resourceUnits.ts';
import { numberText } from '#common/numberText.ts';
import { useInventoryDetail } from '#page/api/useInventory.ts';
import { verdictsOf } from '../cells/verdictsOf.ts';
import { CostZone } from '../detail/CostZone.tsx';
import { DetailFrame } from '../detail/DetailFrame.tsx';
import { SpecGrid } from '../detail/SpecGrid.tsx';
import { TrendZone } from '../detail/TrendZone.tsx';
import { StatTiles, UtilStat } from '../detail/UtilStat.tsx';
import { Zone, ZonePair } from '../detail/Zone.tsx';
import { isPublic, sumBytes, sumCount, tierSize } from './bucketFigures.ts';
import { FLAG_META } from './bucketFlags.ts';
import { OssMetricTrend } from './OssMetricTrend.tsx';

/** An opened bucket: who can read it, what makes it cost and how it is used this month. */
export function OssDetailPanel({ row }: { row: InventoryBucket }) {
  const { t } = useTranslation('resource');
  // Only the cost zone is given refresh as its retry; the rest of the panel stays up without the
  // detail.
  const { data: detail, loading, refresh } = useInventoryDetail('oss', row.id);
  const currency = currencyOf(detail, row);
  // The detail's metrics replace the row's as a whole; the two sets are not merged key by key.
  const metrics = detail?.metrics ?? row.metrics;
  // Public access is judged from the ACL, not from row.flags, and the other two are taken from the
  // row. With the ACL "public-read" and the flags bucketEmpty and bucketPublic, the result is
  // bucketPublic, bucketEmpty: no duplicate, and public first.
  const flags = [
    ...(isPublic(row) ? ['bucketPublic'] : []),
    ...['bucketCold', 'bucketEmpty'].filter(flag => row.flags?.includes(flag)),
  ];
  // The default applies to undefined, which sumBytes and sumCount return for an unmeasured figure;
  // that gives a muted dash, while a measured 0 keeps its formatted text.
  const tile = (label: string, value = '—') => <UtilStat label={label} value={value} muted={value === '—'} />;
  // A tier of 0 bytes shows a dash through tierSize, but an object count of 0 or none shows as
  // zero.
  return (
    <DetailFrame cost={detail?.cost} currency={currency} loading={loading} verdicts={verdictsOf(t, flags, FLAG_META)}>
      <ZonePair>
        <Zone title={t('detail.zoneSpec')}>
          <SpecGrid
            rows={[
              [t('detail.bucket'), row.name],
              [t('detail.ossStorageClass'), row.storageClass || '—'],
              [t('detail.ossAcl'), row.acl || '—'],
              [t('detail.ossRedundancy'), row.redundancy || '—'],
              [t('detail.ossVersioning'), row.versioning || '—'],
              [t('detail.region'), row.regionName || row.regionCode],
            ]}
          />
        </Zone>
        <CostZone sub={t('detail.ossBill')} detail={detail} currency={currency} loading={loading} onRetry={refresh} />
      </ZonePair>
      <Zone title={t('detail.ossCostDrivers')} sub={t('detail.ossMonthToDate')}>
        <StatTiles>
          {tile(t('detail.ossStorage'), fmtBytes(row.storageBytes))}
          {tile(t('detail.ossOutMonth'), sumBytes(metrics?.['outBytes']))}
          {tile(t('detail.ossReqMonth'), sumCount(metrics?.['requests']))}
        </StatTiles>
      </Zone>
      <Zone title={t('detail.ossStorageBreakdown')}>
        <SpecGrid
          rows={[
            [t('detail.ossObjects'), numberText(row.objectCount ?? 0)],
            [t('detail.ossStandard'), tierSize(row.standardBytes)],
            [t('detail.ossIa'), tierSize(row.iaBytes)],
            [t('detail.ossArchive'), tierSize(row.archiveBytes)],
            [t('detail.ossColdArchive'), tierSize(row.coldArchiveBytes)],
          ]}
        />
      </Zone>
      <TrendZone
        metrics={detail?.trendMetrics}
        accountId={detail?.accountId}
        mrn={row.mrn}
        Trend={OssMetricTrend}
        sub={t('detail.ossMonthToDate')}
      />
    </DetailFrame>
  );
}
