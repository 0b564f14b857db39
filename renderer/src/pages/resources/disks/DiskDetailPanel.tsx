/*
 * Shows an opened disk from two sources: the row that the caller already has gives the
 * specification and the finding, and the detail read by the disk's id gives the cost. Loading or a
 * failure therefore touches only the amount and the cost zone, while the rest can be read at once.
 * The retry in the cost zone repeats that same read.
 */
import { useTranslation } from 'react-i18next';
import type { InventoryDisk } from '#common/inventoryRecords.ts';
import { currencyOf } from '#common/money.ts';
import { numberText } from '#common/numberText.ts';
import { useInventoryDetail } from '#page/api/useInventory.ts';
import { CostZone } from '../detail/CostZone.tsx';
import { DetailFrame } from '../detail/DetailFrame.tsx';
import { SpecGrid } from '../detail/SpecGrid.tsx';
import { Zone, ZonePair } from '../detail/Zone.tsx';

/** An opened disk: what it is, where it hangs and what it costs. */
export function DiskDetailPanel({ row }: { row: InventoryDisk }) {
  const { t } = useTranslation('resource');
  const { data: detail, loading, refresh } = useInventoryDetail('disk', row.id);
  // The detail may still be missing at this point, so the row is handed over as well.
  const currency = currencyOf(detail, row);
  // An empty `attachedTo` counts like a missing one. This decides the orange verdict and whether
  // the utilisation zone is there, and the mount entry below tests the same field in the same way,
  // so the three agree.
  const isOrphan = !row.attachedTo;
  return (
    <DetailFrame
      cost={detail?.cost}
      currency={currency}
      loading={loading}
      verdicts={isOrphan ? [{ label: t('detail.flagOrphanDisk'), tone: 'orange' }] : []}
    >
      {!isOrphan && (
        <Zone title={t('detail.zoneUtil')} sub={t('detail.last7d')}>
          <p className="text-caption text-muted-foreground">{t('detail.diskUtilPendingNote')}</p>
        </Zone>
      )}
      <ZonePair>
        <Zone title={t('detail.zoneSpec')}>
          <SpecGrid
            rows={[
              [t('detail.diskId'), row.nativeId],
              [t('detail.capacity'), `${row.sizeGB ?? 0} GB`],
              [t('detail.diskType'), row.category || '—'],
              [t('detail.diskIopsLimit'), row.iops ? numberText(row.iops) : '—'],
              [t('detail.mount'), row.attachedTo || t('detail.orphanMount')],
            ]}
          />
        </Zone>
        <CostZone
          sub={t('detail.yundiskBill')}
          detail={detail}
          currency={currency}
          loading={loading}
          onRetry={refresh}
        />
      </ZonePair>
    </DetailFrame>
  );
}
