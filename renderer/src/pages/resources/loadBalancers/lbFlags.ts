/*
 * Gives the load balancer flags their label keys and tones, red for lbNoBackend.
 */
import type { FlagMeta } from '../cells/flags.ts';

export const FLAG_META: FlagMeta = {
  lbNoBackend: { labelKey: 'resource:lb.flag.lbNoBackend', tone: 'red' },
  lbBackendDown: { labelKey: 'resource:lb.flag.lbBackendDown', tone: 'orange' },
  lbIdle: { labelKey: 'resource:lb.flag.lbIdle', tone: 'grey' },
};
