/*
 * Gives the orphanDisk flag its label key and orange tone.
 */
import type { FlagMeta } from '../cells/flags.ts';

export const FLAG_META: FlagMeta = {
  orphanDisk: { labelKey: 'resource:detail.flagOrphanDisk', tone: 'orange' },
};
