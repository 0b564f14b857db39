/*
 * Turns a product's statistics into the list of things worth a look. A table names the kinds that
 * apply to each product and the counter each one reads; `signalsFor` looks the counters up and
 * keeps those above zero. Both the card's chips and the page's review count rely on it.
 */
import { Cpu, Database, HardDrive, type LucideIcon, MemoryStick, Network, Package, Power, Unplug } from 'lucide-react';
import type { InventoryProduct, InventorySignals, InventoryStats } from '#common/inventoryRecords.ts';

export interface Signal {
  key: string;
  labelKey: string;
  icon: LucideIcon;
  count: number;
}

/**
 * A signal before counting: `field` says which counter fills `count`, and is dropped again when
 * the signal is built.
 */
type Kind = Omit<Signal, 'count'> & { field: keyof InventorySignals };

/**
 * Kinds used by more than one product are constants, so servers and databases share key, label and
 * icon.
 */
const cpuOver: Kind = { key: 'cpuOver', labelKey: 'resource:server.flag.cpuOver', field: 'lowCpuCount', icon: Cpu };
const memHigh: Kind = {
  key: 'memHigh',
  labelKey: 'resource:server.flag.memHigh',
  field: 'highMemCount',
  icon: MemoryStick,
};
const storageHigh: Kind = {
  key: 'storageHigh',
  labelKey: 'resource:server.flag.storageHigh',
  field: 'storageHighCount',
  icon: Database,
};
const stopped: Kind = { key: 'stopped', labelKey: 'resource:server.flag.stopped', field: 'stoppedCount', icon: Power };

/** Several products send the count that matters most to them in `idleEipCount`. */
const KINDS: Record<InventoryProduct, readonly Kind[]> = {
  server: [cpuOver, memHigh, stopped],
  disk: [{ key: 'orphanDisk', labelKey: 'resource:detail.flagOrphanDisk', field: 'orphanDiskCount', icon: HardDrive }],
  oss: [{ key: 'publicBucket', labelKey: 'resource:oss.flag.bucketPublic', field: 'idleEipCount', icon: Package }],
  rds: [cpuOver, memHigh, storageHigh, stopped],
  lb: [],
  eip: [{ key: 'idleEip', labelKey: 'resource:eip.flag.idleEip', field: 'idleEipCount', icon: Unplug }],
  nat: [{ key: 'idleNat', labelKey: 'resource:nat.flag.idleNat', field: 'idleEipCount', icon: Network }],
};

/** What of a product needs a look. */
export const signalsFor = ({ signals }: InventoryStats, product: InventoryProduct): Signal[] =>
  KINDS[product]
    .map(({ field, ...kind }) => ({ ...kind, count: signals?.[field] ?? 0 }))
    .filter(({ count }) => count > 0);
