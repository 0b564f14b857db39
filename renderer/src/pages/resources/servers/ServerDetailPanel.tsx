/*
 * Opens one server in full: it reads the detail, then shows the total, the verdicts and a card
 * each for the instance, the data disks and the network. The table row is there from the start and
 * fills in where the detail has no figures, so both are passed down. Currency and bandwidth cap
 * are settled once here and handed on, so that all the cards agree. Verdicts serve twice: they are
 * listed at the top and decide which card is marked.
 */
import { Cpu, Globe, HardDrive } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { InventoryDetail, InventoryServer } from '#common/inventoryRecords.ts';
import { currencyOf } from '#common/money.ts';
import { useInventoryDetail } from '#page/api/useInventory.ts';
import { verdictsOf } from '../cells/verdictsOf.ts';
import { ChargeItems } from '../detail/ChargeItems.tsx';
import { costText } from '../detail/costText.ts';
import { DetailFrame, DetailState } from '../detail/DetailFrame.tsx';
import { SpecGrid } from '../detail/SpecGrid.tsx';
import { TrendToggle } from '../detail/TrendToggle.tsx';
import { ComputeUtilisation, StatTiles, Utilisation } from '../detail/UtilStat.tsx';
import { Zone, ZonePair } from '../detail/Zone.tsx';
import { ComponentCard } from './ComponentCard.tsx';
import { DataDiskZones } from './DataDiskZones.tsx';
import { InstanceTrend } from './InstanceTrend.tsx';
import { NetworkZones } from './NetworkZones.tsx';
import { networkFacts } from './serverFacts.ts';
import { FLAG_META } from './serverFlags.ts';

/** An opened server: what it costs, part by part, how busy it is and what to make of it. */
export function ServerDetailPanel({ row }: { row: InventoryServer }) {
  const { t } = useTranslation('resource');
  const { data: detail, loading, cause, refresh } = useInventoryDetail('server', row.id);
  // Covers loading and failure alike, and stands after the hooks, which React needs to run in the
  // same order at each render. Everything below can rely on `detail`.
  if (!detail) return <DetailState loading={loading} error={cause} onRetry={refresh} />;

  const { computeCost, diskCost, netCost } = detail;
  const currency = currencyOf(detail, row);
  const metrics = detail.metrics ?? row.metrics;
  // The first EIP's bandwidth goes before the server's own: 10 on the EIP and 5 on the row give
  // 10. An EIP that states 0 also wins, as `??` passes over missing values alone, and 0 then means
  // unknown.
  const capMbps = detail.eips?.[0]?.bandwidthMbps ?? row.bandwidthOutMbps ?? 0;
  // The flags come from the row, not from the detail.
  const ofInstance = verdictsOf(t, row.flags, FLAG_META);
  // Kept apart from the verdicts on the instance, so that each set marks its own card.
  const ofNetwork = networkFacts(t, capMbps, metrics);
  // A disk that doesn't say whether it is the system's is listed as a data disk.
  const dataDisks = (detail.disks ?? []).filter(({ isSystem }) => !isSystem);
  // Without data disks the card stays in place but is closed for good, shows no cost and says why
  // beside its name.
  const hasDisks = dataDisks.length > 0;
  // A grey verdict is listed but doesn't mark the instance card, whereas any network fact marks
  // the network card. That card appears if one of three signs is there: an EIP, a network cost
  // that is available, or outward bandwidth above 0 on the row. A server with none of them gets no
  // network card.
  return (
    <DetailFrame
      cost={detail.totalCost}
      currency={currency}
      costNote={`${t('detail.compute')} ${costText(computeCost, currency)} · ${t('detail.network')} ${costText(netCost, currency)}`}
      verdicts={[...ofInstance, ...ofNetwork]}
      note
      bare
    >
      <ComponentCard
        icon={Cpu}
        name={t('detail.compInstance')}
        cost={computeCost}
        currency={currency}
        attn={ofInstance.some(({ tone }) => tone !== 'grey')}
        defaultOpen
      >
        <InstanceZones row={row} detail={detail} currency={currency} />
      </ComponentCard>
      <ComponentCard
        icon={HardDrive}
        name={t('detail.compDisk')}
        cost={hasDisks ? diskCost : undefined}
        currency={currency}
        util={hasDisks ? t('detail.diskUtilPending') : t('detail.noDataDisk')}
        expandable={hasDisks}
      >
        {dataDisks.map(disk => (
          <DataDiskZones key={disk.diskId} disk={disk} currency={currency} />
        ))}
      </ComponentCard>
      {(detail.hasEip || netCost?.available || (row.bandwidthOutMbps ?? 0) > 0) && (
        <ComponentCard
          icon={Globe}
          name={t('detail.compNetwork')}
          cost={netCost}
          currency={currency}
          attn={ofNetwork.length > 0}
        >
          <NetworkZones row={row} detail={detail} currency={currency} capMbps={capMbps} />
        </ComponentCard>
      )}
    </DetailFrame>
  );
}

interface InstanceZonesProps {
  row: InventoryServer;
  detail: InventoryDetail;
  currency: string;
}

function InstanceZones({ row, detail, currency }: InstanceZonesProps) {
  const { t } = useTranslation('resource');
  // The trend needs text for both ids, so missing ones become empty.
  const { accountId = '', mrn = '', trendMetricIds } = detail;
  // Chosen in the same way as in the panel above, so the tiles and the network verdicts read the
  // same metrics.
  const metrics = detail.metrics ?? row.metrics;
  // Its size goes into the instance's specification, as the disk card lists data disks alone. If
  // there is none, that line is left out.
  const system = detail.disks?.find(({ isSystem }) => isSystem);
  // The trend is offered for a running server that has metric ids, and a stopped one keeps just
  // the tiles. The IOPS tile turns orange by the row's flag "iopsHigh", not by comparing the
  // figure here. The zone falls back to the region's name, then to a dash.
  return (
    <>
      <Zone title={t('detail.zoneUtil')} sub={t('detail.p95Last7d')}>
        <StatTiles>
          <ComputeUtilisation metrics={metrics} flags={row.flags} />
          <Utilisation
            label={t('detail.iopsUtil')}
            sub={t('detail.instanceLevel')}
            figure={metrics?.['iopsUtil']}
            accent={row.flags?.includes('iopsHigh') ? 'orange' : undefined}
          />
          <Utilisation label={t('detail.diskUsage')} sub={t('detail.capacity')} figure={metrics?.['diskUtil']} />
        </StatTiles>
        {trendMetricIds && row.active && (
          <TrendToggle label={t('detail.showTrendCMI')}>
            <InstanceTrend accountId={accountId} mrn={mrn} ids={trendMetricIds} />
          </TrendToggle>
        )}
      </Zone>
      <ZonePair>
        <Zone title={t('detail.zoneSpec')}>
          <SpecGrid
            rows={[
              [t('detail.spec'), row.instanceTypeCode || '—'],
              [`CPU / ${t('detail.memShort')}`, `${row.cpuCores ?? 0} ${t('detail.core')} / ${row.memGB ?? 0} GB`],
              system && [t('detail.systemDisk'), `${system.sizeGB ?? 0} GB · ${system.category ?? '—'}`],
              [t('detail.zone'), row.zone || row.regionName || '—'],
              [t('detail.chargeType'), row.chargeType || '—'],
            ]}
          />
        </Zone>
        <Zone title={t('detail.zoneCost')} sub={t('detail.ecsBill')}>
          <ChargeItems cost={detail.computeCost} currency={currency} />
        </Zone>
      </ZonePair>
    </>
  );
}
