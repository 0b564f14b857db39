import type { K8sBill } from '#page/api/K8sService.ts';
import { isBusinessLabel } from './isBusinessLabel.ts';

/** The labels by which some cost rows can be grouped. */
export function labelKeysOf(bills: readonly K8sBill[]): string[] {
  const keys = new Set<string>();
  for (const { labels } of bills) for (const key in labels) keys.add(key);
  return [...keys].filter(isBusinessLabel).sort();
}
