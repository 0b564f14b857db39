import { currentMonthKey } from '#common/period.ts';
import type { HomeScope } from '#page/app/context/agent/agentScope.ts';

/** Any account, at any time. */
export const DEFAULT_SCOPE: HomeScope = { kind: 'all', period: '' };

export const isDefault = ({ kind, period }: HomeScope) => kind === 'all' && period === '';

export const storeKey = (sessionId: string) => `tesvo.agent.scope.${sessionId}`;

/** Periods as earlier versions wrote them. */
function currentPeriod(stored: unknown): string {
  if (stored === 'this') return currentMonthKey();
  return typeof stored !== 'string' || stored === 'any' || stored === 'last' ? '' : stored;
}

/** The scope that a conversation was left with. */
export function readSaved(sessionId: string | null | undefined): HomeScope | undefined {
  if (!sessionId) return undefined;
  try {
    const stored = JSON.parse(localStorage.getItem(storeKey(sessionId)) ?? 'null') as HomeScope | null;
    return stored ? { ...stored, period: currentPeriod(stored.period) } : undefined;
  } catch {
    return undefined;
  }
}

export function saveScope(sessionId: string, scope: HomeScope): void {
  try {
    localStorage.setItem(storeKey(sessionId), JSON.stringify(scope));
  } catch {
    // A refused storage costs the memory of the scope; it holds for as long as the page lives.
  }
}
