/*
 * Reads the status feed, asks again at intervals, and picks what to show: skeletons, the fallback,
 * an error, a notice that nothing is collected yet, or the feed itself. The feed's view keeps two
 * choices, a group and one cloud within it, and both the cards and the incident list follow from
 * them. Cards report clicks upwards, and the list gets either the chosen cloud or all that are
 * shown.
 */
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type StatusFeed, ToolsService } from '#page/api/ToolsService.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { cn } from '#page/components/classNames.ts';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { SegmentedSwitch } from '#page/components/SegmentedSwitch.tsx';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { CloudCard } from './CloudCard.tsx';
import { IncidentList } from './IncidentList.tsx';
import { ageText } from './incidentTimes.ts';
import { BAR_COLOR } from './tones.ts';
import { useNow } from './useNow.ts';

/**
 * Five minutes, in milliseconds.
 */
const REFRESH_MS = 300_000;
/**
 * Each value is also the end of a message key, and those after 'all' are compared with a cloud's
 * own `group`.
 */
const GROUPS = ['all', 'global', 'china'] as const;
const LEGEND = ['outage', 'degraded', 'info', 'none'] as const;
const CARDS = 'grid gap-3 *:min-w-0 @min-[600px]:grid-cols-2 @min-[1000px]:grid-cols-3';

/** What the providers' status pages tell; `fallback` stands in where the engine doesn't collect them. */
export function CloudHealthWeb({ fallback }: { fallback: ReactNode }) {
  const { t, i18n } = useTranslation('bills');
  // Any Chinese variant counts, such as zh-CN; every other language gets the English feed.
  const zh = i18n.language.startsWith('zh');
  const read = useAsyncData(() => ToolsService.listStatusWeb(zh ? 'zh' : 'en'), [zh], {
    name: ['statusWeb'],
    pollMs: REFRESH_MS,
  });

  if (read.loading) {
    return (
      <output aria-busy aria-label={t('common:state.loading')} className="@container block">
        <span className={CARDS}>
          {[1, 2, 3, 4, 5, 6].map(card => (
            <Skeleton key={card} className="block h-[190px] rounded-card" />
          ))}
        </span>
      </output>
    );
  }
  // Has to come before the error check: once the engine is known not to have the feed, a later
  // failed refresh must leave the fallback in place.
  if (read.data === 'unsupported') return fallback;
  // Health that can't be refreshed would pass for today's.
  if (read.cause) {
    return (
      <QueryErrorState
        error={read.cause}
        title={t('cloudHealthWeb.loadFailed')}
        description={t('cloudHealthWeb.loadFailedDesc')}
        onRetry={read.refresh}
      />
    );
  }
  // A successful answer may carry no data. The check for an object also rules out the remaining
  // string, so below this only a feed is left.
  if (!read.data || typeof read.data !== 'object') {
    return <StatePanel title={t('cloudHealthWeb.notSynced')} description={t('cloudHealthWeb.notSyncedDesc')} />;
  }
  // A component of its own, so its choices last only as long as it is shown: after an error has
  // taken its place, it starts again with all clouds and none chosen.
  return <Feed feed={read.data} zh={zh} />;
}

function Feed({ feed, zh }: { feed: StatusFeed; zh: boolean }) {
  const { t } = useTranslation('bills');
  // One clock for the cards, the list and the age of the feed, so they can't disagree on what is
  // recent.
  const now = useNow();
  const [group, setGroup] = useState<(typeof GROUPS)[number]>('all');
  const [selectedId, setSelectedId] = useState<string>();
  const shown = (feed.clouds ?? []).filter(cloud => group === 'all' || cloud.group === group);
  // Looked up among the clouds in view, so if a refresh drops the chosen one, the list falls back
  // to all that are shown instead of going empty.
  const selected = shown.find(({ id }) => id === selectedId);
  return (
    <div className="@container flex flex-col gap-3">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <SegmentedSwitch
          value={group}
          ariaLabel={t('cloudHealthWeb.title')}
          options={GROUPS.map(value => ({ value, label: t(`cloudHealthWeb.group.${value}`) }))}
          onChange={next => {
            // The choice is cleared along with the group, or it would come back on returning to a
            // group that holds the cloud. Clicking a selected card clears it too.
            setGroup(next);
            setSelectedId(undefined);
          }}
        />
        <span className="tnum inline-flex h-7 items-center gap-2 rounded-full border border-border px-3 text-caption text-muted-foreground">
          <span aria-hidden className="size-1.5 rounded-full bg-success" />
          {t('cloudHealthWeb.updated', { ago: ageText(feed.updatedAt, now, t) })}
        </span>
      </div>
      <div className={CARDS}>
        {shown.map(cloud => (
          <CloudCard
            key={cloud.id}
            cloud={cloud}
            days={feed.days}
            now={now}
            zh={zh}
            selected={cloud.id === selectedId}
            onSelect={() => setSelectedId(cloud.id === selectedId ? undefined : cloud.id)}
          />
        ))}
      </div>
      <div className="flex flex-wrap items-center gap-x-4 gap-y-1.5 px-1 text-caption text-muted-foreground">
        {LEGEND.map(state => (
          <span key={state} className="inline-flex items-center gap-1.5">
            <span aria-hidden className={cn('size-2.5 rounded-[3px]', BAR_COLOR[state])} />
            {t(`cloudHealthWeb.severity.${state}`)}
          </span>
        ))}
        <span>{t('cloudHealthWeb.legendNote')}</span>
      </div>
      <IncidentList clouds={selected ? [selected] : shown} heading={selected?.name} now={now} />
    </div>
  );
}
