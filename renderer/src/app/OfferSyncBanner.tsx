/*
 * Polls the sync status and draws at most one strip from it: a warning while the data is old, or a
 * short notice once it is fresh again. A retry writes its answer into the same cache entry that
 * the poll fills, so both lead through the same checks. When the notice starts, the data on show
 * is read again too.
 */
import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { type ReactNode, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { OfferService, type OfferSyncStatus } from '#page/api/OfferService.ts';
import { readAnew } from '#page/api/queryClient.ts';
import { qk } from '#page/api/queryKeys.ts';
import { cn } from '#page/components/classNames.ts';
import { isOfferFresh, staleData } from './offerFreshness.ts';

/**
 * Polling is quick during a sync, to see its end soon, and otherwise happens every ten minutes.
 */
const WHILE_SYNCING_MS = 3000;
const OTHERWISE_MS = 600_000;
const NOTICE_MS = 4000;

/** Warns while prices, regions and exchange rates are older than a day, and says when they are up to date again. */
export function OfferSyncBanner() {
  const { t, i18n } = useTranslation('common');
  const cache = useQueryClient();
  const { data: status = null, dataUpdatedAt } = useQuery({
    queryKey: qk.offer.syncStatus(),
    // A query function must not return undefined, so a missing answer becomes null.
    queryFn: async () => (await OfferService.getSyncStatus()) ?? null,
    refetchInterval: ({ state }) => (state.data?.syncing ? WHILE_SYNCING_MS : OTHERWISE_MS),
  });
  const retry = useMutation({
    mutationFn: () => OfferService.syncNow(),
    // The answer to the retry is shown at once. If it says syncing, the quick polling starts from
    // here.
    onSuccess: next => cache.setQueryData(qk.offer.syncStatus(), next),
  });
  // The same answer may be fresh once and old the next time.
  const stale = staleData(status, dataUpdatedAt);
  // Has to run before the returns below, since hooks must be called in the same order at each
  // render. Its result is looked at first, because by then the data is usually no longer stale.
  const updated = useFreshNotice(status, stale !== null);

  if (updated) return <Strip className="bg-success/12 text-success-ink">{t('offerSync.updated')}</Strip>;
  if (!stale) return null;
  // One failed item is enough, but only once the sync has ended. While a retry is pending, the
  // text says syncing and the button is hidden.
  const failed = !status!.syncing && (status!.items ?? []).some(({ ok }) => !ok);
  const date = new Date(stale.at).toLocaleDateString(i18n.language, { month: 'short', day: 'numeric' });
  return (
    <Strip className="bg-warning/12 text-warning-ink">
      {!failed && <span aria-hidden className="size-1.5 rounded-full bg-warning motion-safe:animate-pulse" />}
      <span>
        {stale.kind === 'builtin' ? t('offerSync.usingBuiltin', { date }) : t('offerSync.usingCache', { date })}
        {' · '}
        {t(failed && !retry.isPending ? 'offerSync.failed' : 'offerSync.syncing')}
      </span>
      {failed && !retry.isPending && (
        <button type="button" className="app-no-drag underline underline-offset-2" onClick={() => retry.mutate()}>
          {t('offerSync.retry')}
        </button>
      )}
    </Strip>
  );
}

function Strip({ className, children }: { className: string; children: ReactNode }) {
  return (
    <output className={cn('flex h-7 shrink-0 items-center justify-center gap-2 px-4 text-caption', className)}>
      {children}
    </output>
  );
}

/** On for a moment once data that was old is up to date. */
function useFreshNotice(status: OfferSyncStatus | null, isStale: boolean): boolean {
  const [wasStale, setWasStale] = useState(false);
  const [notice, setNotice] = useState(false);
  // Set while rendering, so React renders again at once. The check of wasStale keeps this from
  // repeating.
  if (isStale && !wasStale) setWasStale(true);
  // No longer being stale is not enough. Until isOfferFresh agrees, wasStale stays set and the
  // notice can still come later.
  if (wasStale && !isStale && isOfferFresh(status)) {
    setWasStale(false);
    setNotice(true);
  }
  useEffect(() => {
    // The effect also runs when the notice goes off, and then there is nothing to read or to time.
    if (!notice) return undefined;
    // What is on show was converted by the old exchange rates.
    readAnew();
    const timer = setTimeout(() => setNotice(false), NOTICE_MS);
    return () => clearTimeout(timer);
  }, [notice]);
  return notice;
}
