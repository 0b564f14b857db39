/*
 * Holds the labels and colours of database flags in two sets, one for the list and a wider one for
 * the opened database.
 */
import type { FlagMeta } from '../cells/flags.ts';

/**
 * FLAG_TONE spreads this set, so an entry added here reaches the detail panel as well.
 */
export const FLAG_META: FlagMeta = {
  cpuOver: { labelKey: 'resource:server.flag.cpuOver', tone: 'blue' },
  memOver: { labelKey: 'resource:server.flag.memOver', tone: 'blue' },
  memHigh: { labelKey: 'resource:server.flag.memHigh', tone: 'orange' },
  storageHigh: { labelKey: 'resource:server.flag.storageHigh', tone: 'orange' },
  stopped: { labelKey: 'resource:server.flag.stopped', tone: 'grey' },
};

/** An opened database tells more than the list. */
export const FLAG_TONE: FlagMeta = {
  ...FLAG_META,
  iopsHigh: { labelKey: 'resource:server.flag.iopsHigh', tone: 'orange' },
};
