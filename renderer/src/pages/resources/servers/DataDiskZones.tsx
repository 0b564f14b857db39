/*
 * Lays out one data disk: a note in place of its utilisation, then its specification beside its
 * cost. It is made to be stacked, one after another in the same parent: a rule separates the
 * disks, and the first and last drop their outer border and padding.
 */
import { useTranslation } from 'react-i18next';
import type { ServerDiskDetail } from '#common/inventoryRecords.ts';
import { numberText } from '#common/numberText.ts';
import { ChargeItems } from '../detail/ChargeItems.tsx';
import { SpecGrid } from '../detail/SpecGrid.tsx';
import { Zone, ZonePair } from '../detail/Zone.tsx';

/** One data disk of a server. */
export function DataDiskZones({ disk, currency }: { disk: ServerDiskDetail; currency: string }) {
  const { t } = useTranslation('resource');
  // A missing size reads "0 GB", while an IOPS limit that is missing or 0 reads as a dash, since 0
  // there would look like a disk that can do nothing.
  return (
    <div className="border-t border-rule pt-4 pb-4 first:border-t-0 first:pt-0 last:pb-0">
      <Zone title={t('detail.zoneUtil')} sub={t('detail.last7d')}>
        <p className="text-caption text-muted-foreground">{t('detail.diskUtilPendingNote')}</p>
      </Zone>
      <ZonePair>
        <Zone title={t('detail.zoneSpec')}>
          <SpecGrid
            rows={[
              [t('detail.diskId'), disk.diskId],
              [t('detail.capacity'), `${disk.sizeGB ?? 0} GB`],
              [t('detail.diskType'), disk.category],
              [t('detail.diskIopsLimit'), disk.iops ? numberText(disk.iops) : '—'],
            ]}
          />
        </Zone>
        <Zone title={t('detail.zoneCost')} sub={t('detail.yundiskBill')}>
          <ChargeItems cost={disk.cost} currency={currency} />
        </Zone>
      </ZonePair>
    </div>
  );
}
