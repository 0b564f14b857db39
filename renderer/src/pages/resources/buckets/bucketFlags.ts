/*
 * Gives each bucket flag its label and colour; verdictsOf drops flags without an entry here.
 */
import type { FlagMeta } from '../cells/flags.ts';

export const FLAG_META: FlagMeta = {
  bucketPublic: { labelKey: 'resource:oss.flag.bucketPublic', tone: 'orange' },
  bucketCold: { labelKey: 'resource:oss.flag.bucketCold', tone: 'blue' },
  bucketEmpty: { labelKey: 'resource:oss.flag.bucketEmpty', tone: 'grey' },
};
