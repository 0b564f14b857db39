/*
 * Gives the EIP flags their label keys and tones, with a second table that only rewords idleEip.
 */
import type { FlagMeta } from '../cells/flags.ts';

export const FLAG_META: FlagMeta = {
  idleEip: { labelKey: 'resource:eip.flag.idleEip', tone: 'orange' },
  eipBandwidthOver: { labelKey: 'resource:eip.flag.eipBandwidthOver', tone: 'orange' },
};

/** As an opened one says it. */
export const FLAG_TONE: FlagMeta = {
  ...FLAG_META,
  idleEip: { labelKey: 'resource:detail.flagIdleEip', tone: 'orange' },
};
