import { useEffect, useMemo, useRef } from 'react';
import { isJobActive, JobService } from '#page/api/JobService.ts';
import { readAnew } from '#page/api/queryClient.ts';
import type { SharedTargetList } from '#page/api/SharingService.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useSharedTargets } from '#page/api/useSharedTargets.ts';

const LOOK_MS = 60_000;
const HOUR_MS = 60 * LOOK_MS;

/** An answer without data says that nothing is shared. */
const sharesOf = (targets: SharedTargetList | null | undefined) =>
  [targets?.userTargets, ...(targets?.teamTargetsList ?? [])].flatMap(holder => [
    ...(holder?.sharedAccounts ?? []),
    ...(holder?.sharedUnits ?? []),
  ]);

/**
 * Reads everything anew when others share more, less or under another name: the open views would go on showing what was
 * withdrawn, or put figures of a narrower share beside those of the wider one. The same when the bills of what they share
 * were synced: that is the work of others' jobs, which the task centre doesn't know. Of an organisation's accounts no job is
 * known at all: for whoever has one from others, everything is read anew every hour.
 */
export function useShareChanges(enabled: boolean): void {
  const { data: answer } = useSharedTargets({ enabled, pollMs: LOOK_MS });
  const shares = useMemo(() => answer && sharesOf(answer.data), [answer]);
  // The same for the same shares, in whatever order the engine lists them.
  const text = shares && JSON.stringify(shares.map(share => JSON.stringify(share)).toSorted());
  const last = useRef(text);
  useEffect(() => {
    if (last.current && text && last.current !== text) readAnew();
    last.current = text;
  }, [text]);

  const { data: syncs } = useAsyncData(() => JobService.latestSyncAccount(), [], {
    name: ['shared-syncs'],
    enabled: enabled && Boolean(shares?.length),
    pollMs: LOOK_MS,
  });
  const known = useRef<ReadonlySet<string>>(undefined);
  useEffect(() => {
    if (!syncs || !shares) return;
    const shared = new Set(shares.map(share => 'accountId' in share && share.accountId));
    const ended = (syncs.data?.jobList ?? []).filter(
      ({ accountId, state }) => accountId && shared.has(accountId) && !isJobActive(state),
    );
    const isNew = known.current && ended.some(({ id }) => !known.current!.has(id));
    known.current = new Set([...(known.current ?? []), ...ended.map(({ id }) => id)]);
    if (isNew) readAnew();
  }, [syncs, shares]);

  const hasOrganisation = !!shares?.some(share => 'domainId' in share);
  useEffect(() => {
    const timer = hasOrganisation ? setInterval(readAnew, HOUR_MS) : undefined;
    return () => clearInterval(timer);
  }, [hasOrganisation]);
}
