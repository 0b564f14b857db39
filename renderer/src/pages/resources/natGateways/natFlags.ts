/*
 * Maps gateway flags to label and tone; the detail variant copies the table's map and replaces
 * only the idle label.
 */
import type { FlagMeta } from '../cells/flags.ts';

export const FLAG_META: FlagMeta = {
  idleNat: { labelKey: 'resource:nat.flag.idleNat', tone: 'orange' },
  natPortWait: { labelKey: 'resource:nat.flag.natPortWait', tone: 'red' },
  natConnFull: { labelKey: 'resource:nat.flag.natConnFull', tone: 'red' },
};

/** As an opened one says it. */
export const FLAG_TONE: FlagMeta = {
  ...FLAG_META,
  idleNat: { labelKey: 'resource:detail.flagIdleNat', tone: 'orange' },
};
