import type { FlagMeta } from '../cells/flags.ts';

export const FLAG_META: FlagMeta = {
  cpuOver: { labelKey: 'resource:server.flag.cpuOver', tone: 'warning' },
  memOver: { labelKey: 'resource:server.flag.memOver', tone: 'warning' },
  memHigh: { labelKey: 'resource:server.flag.memHigh', tone: 'destructive' },
  iopsHigh: { labelKey: 'resource:server.flag.iopsHigh', tone: 'orange' },
  stopped: { labelKey: 'resource:server.flag.stopped', tone: 'grey' },
};
