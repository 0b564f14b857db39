import type { InventoryResource, InventoryServer, UtilMetric } from '#common/inventoryRecords.ts';
import type { Accent } from '../detail/UtilStat.tsx';

type Metrics = InventoryResource['metrics'];
type Text = (key: string) => string;

export interface Verdict {
  label: string;
  tone: Accent | 'grey';
}

/** Percent of what a server has. */
const CPU_LOW = 10;
const MEM_LOW = 30;
const MEM_HIGH = 80;
const IOPS_HIGH = 80;
const BW_HIGH = 80;

export const avail = (figure: UtilMetric | undefined) => (figure?.available ? figure : undefined);

const p95 = (metrics: Metrics, name: string) => {
  const figure = avail(metrics?.[name]);
  return figure && (figure.p95 ?? figure.avg);
};

/** What of a running server is too large (blue) or nearly used up (orange). The smallest can't be made smaller. */
export function accentsOf(
  { active, cpuCores = 0, memGB = 0 }: InventoryServer,
  metrics: Metrics,
): { cpu?: Accent; mem?: Accent; iops?: Accent } {
  if (!active) return {};
  const [cpu = CPU_LOW, mem = MEM_LOW, iops = 0] = ['cpuUtil', 'memUtil', 'iopsUtil'].map(name => p95(metrics, name));
  return {
    ...(cpu < CPU_LOW && cpuCores > 1 && { cpu: 'blue' }),
    ...(mem < MEM_LOW && memGB > 1 && { mem: 'blue' }),
    ...(mem >= MEM_HIGH && { mem: 'orange' }),
    ...(iops >= IOPS_HIGH && { iops: 'orange' }),
  };
}

/** What to say of the instance. */
export function instanceFacts(text: Text, row: InventoryServer, metrics: Metrics): Verdict[] {
  if (!row.active) return [{ label: text('resource:server.flag.stopped'), tone: 'grey' }];
  const { cpu, mem, iops } = accentsOf(row, metrics);
  const facts: Verdict[] = [];
  if (cpu) facts.push({ label: text('resource:server.flag.cpuOver'), tone: cpu });
  if (mem) {
    const label = mem === 'blue' ? text('resource:server.flag.memOver') : text('resource:server.flag.memHigh');
    facts.push({ label, tone: mem });
  }
  if (iops) facts.push({ label: text('resource:server.flag.iopsHigh'), tone: iops });
  return facts;
}

/** What to say of the way out. A peak is enough to hit the cap; 0 Mbps is none. */
export function networkFacts(text: Text, capMbps: number, metrics: Metrics): Verdict[] {
  const out = avail(metrics?.['netOutKbps']);
  if (out?.max === undefined || capMbps <= 0 || (out.max / 1000 / capMbps) * 100 < BW_HIGH) return [];
  return [{ label: text('resource:detail.flagBwHigh'), tone: 'orange' }];
}

/** "2 Mbps", from kilobits per second. */
export const fmtBw = (kbps: number): string =>
  kbps >= 1000 ? `${Math.round(kbps / 1000)} Mbps` : `${Math.round(kbps)} kbps`;
