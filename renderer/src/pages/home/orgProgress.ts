import { EPSILON } from '#common/money.ts';
import { shareText } from '#common/numberText.ts';
import type { RulesetProgress } from '#page/api/AllocationService.ts';

/** How far an organisation's cost is allocated. */
export interface OrgProgress {
  /** YYYY-MM, or empty when the engine names none. */
  month: string;
  currency: string;
  total: number;
  left: number;
}

export function orgProgress({ month, currency, list }: RulesetProgress): OrgProgress {
  const progress: OrgProgress = { month: month ?? '', currency: currency ?? '', total: 0, left: 0 };
  for (const { total, assigned } of list ?? []) {
    progress.total += Math.max(0, total);
    progress.left += Math.max(0, total - assigned);
  }
  return progress;
}

export const needsAllocation = (progress: OrgProgress | null | undefined): progress is OrgProgress =>
  !!progress && progress.total > 0 && progress.left >= EPSILON;

export function unallocatedPercent({ left, total }: OrgProgress): string {
  const share = Math.min(1, Math.max(0, left / total));
  if (share < 0.001) return '<0.1%';
  return shareText(share, 0);
}
