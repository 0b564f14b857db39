import { currentMonthKey } from '#common/period.ts';
import { createStore, useStore } from '#page/components/createStore.ts';
import { recallJson, remember } from '#page/config/remembered.ts';
import type { HomeScope } from '#page/app/context/agent/agentScope.ts';

/** Any account, at any time. */
export const DEFAULT_SCOPE: HomeScope = { kind: 'all', period: '' };

export const isDefault = ({ kind, period }: HomeScope) => kind === 'all' && period === '';

/** The organisation in which cost centres are proposed: what a colleague shares isn't the user's to change. */
export const ownDomainOf = ({ kind, id, domainId, accessId }: HomeScope): string | undefined =>
  kind === 'domain' && !accessId ? (domainId ?? id) : undefined;

export const storeKey = (sessionId: string) => `tesvo.agent.scope.${sessionId}`;

/** Periods as earlier versions wrote them. */
function currentPeriod(stored: unknown): string {
  if (stored === 'this') return currentMonthKey();
  return typeof stored !== 'string' || stored === 'any' || stored === 'last' ? '' : stored;
}

/** The scope that a conversation was left with. */
export function readSaved(sessionId: string | null | undefined): HomeScope | undefined {
  if (!sessionId) return undefined;
  const stored = recallJson(storeKey(sessionId)) as HomeScope | null | undefined;
  return stored ? { ...stored, period: currentPeriod(stored.period) } : undefined;
}

const saved = createStore<ReadonlyMap<string, HomeScope>>(new Map());

export function saveScope(sessionId: string, scope: HomeScope): void {
  remember(storeKey(sessionId), JSON.stringify(scope));
  saved.set(new Map(saved.get()).set(sessionId, scope));
}

/** What was saved since the page was loaded: the panel, or another tab, may go on with the same conversation. */
export const useScopeSavedLast = (sessionId: string | null): HomeScope | undefined =>
  useStore(saved).get(sessionId ?? '');
