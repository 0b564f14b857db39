/*
 * Remembers the scope of each conversation as JSON under a key made from its id. Reading also
 * translates old period values, so callers only see a period in today's form, with '' for none.
 */
import { currentMonthKey } from '#common/period.ts';
import { recallJson, remember } from '#page/config/remembered.ts';
import type { HomeScope } from '#page/app/context/agent/agentScope.ts';

/** Any account, at any time. */
export const DEFAULT_SCOPE: HomeScope = { kind: 'all', period: '' };

/**
 * A leftover `from` doesn't count.
 */
export const isDefault = ({ kind, period }: HomeScope) => kind === 'all' && period === '';

export const storeKey = (sessionId: string) => `tesvo.agent.scope.${sessionId}`;

/** Periods as earlier versions wrote them. */
function currentPeriod(stored: unknown): string {
  if (stored === 'this') return currentMonthKey();
  // 'any', 'last' and non-strings become no period; '2026-11' passes unchanged.
  return typeof stored !== 'string' || stored === 'any' || stored === 'last' ? '' : stored;
}

/** The scope that a conversation was left with. */
export function readSaved(sessionId: string | null | undefined): HomeScope | undefined {
  if (!sessionId) return undefined;
  const stored = recallJson(storeKey(sessionId)) as HomeScope | null | undefined;
  return stored ? { ...stored, period: currentPeriod(stored.period) } : undefined;
}

export const saveScope = (sessionId: string, scope: HomeScope): void =>
  remember(storeKey(sessionId), JSON.stringify(scope));
