/*
 * Draws one provider as a card: logo, name, a line on its present state, a bar for each day and a
 * link to its status page. The present state comes from incidents that are recent and have no end,
 * while the bars and the count at the foot draw on the cloud's whole record. The card holds no
 * state: the parent says whether it is selected and handles the click.
 */
import { useTranslation } from 'react-i18next';
import type { StatusCloud } from '#page/api/ToolsService.ts';
import { cn } from '#page/components/classNames.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { ExternalLink } from '../ExternalLink.tsx';
import { cloudType, statusPage } from './clouds.ts';
import { dayBars, type DayState, recent, worse } from './incidentDays.ts';
import { BAR_COLOR, DOT_COLOR } from './tones.ts';

interface CloudCardProps {
  cloud: StatusCloud;
  /** How many the bars cover. */
  days: number;
  /**
   * The moment that decides what is recent and where the bars end; the parent gives the same one
   * to each card and to the incident list.
   */
  now: number;
  /** The page is read in Chinese. */
  zh: boolean;
  selected: boolean;
  onSelect: () => void;
}

/** How one provider is doing, and how it did. Choosing it narrows the incidents to its own. */
export function CloudCard({ cloud, days, now, zh, selected, onSelect }: CloudCardProps) {
  const { t } = useTranslation('bills');
  const incidents = cloud.incidents ?? [];
  // Having no end isn't enough: an incident that was never closed but is no longer recent doesn't
  // count as going on.
  const ongoing = incidents.filter(incident => !incident.end && recent(incident, now));
  // Starts from 'none' and takes in one ongoing incident after another, so a cloud without any
  // stays at 'none'. When the cloud isn't ok its incidents aren't consulted, and the state is
  // 'unknown'.
  const worst = cloud.ok ? ongoing.reduce<DayState>(worse, 'none') : 'unknown';
  // Without a known page the card has no link.
  const page = statusPage(cloud.id, zh);

  // The order matters. A feed that is down is told first, or the empty list would read as "nothing
  // going on"; the number of services is mentioned only if there is one and nothing is going on.
  const subtitle = () => {
    if (!cloud.ok) return t('cloudHealthWeb.feedDown');
    if (ongoing.length) return t('cloudHealthWeb.ongoingN', { n: ongoing.length });
    if (cloud.services) return t('cloudHealthWeb.noOngoingServices', { n: cloud.services });
    return t('cloudHealthWeb.noOngoing');
  };
  // `relative` ties the button's stretched `after` layer to this card. The link stays outside the
  // button, because a button may not contain a link, and being `relative` and later in the
  // document it is painted over that layer and remains clickable.
  return (
    <article
      className={cn(
        'relative flex min-w-0 flex-col gap-2 rounded-card border border-border bg-card px-4 py-3',
        'transition-colors duration-150 hover:bg-accent/40',
        selected && 'ring-2 ring-brand',
      )}
    >
      {/* The whole card is the button's, except the link, which lies above it. */}
      <button
        type="button"
        aria-pressed={selected}
        onClick={onSelect}
        className="block text-left outline-none after:absolute after:inset-0 after:rounded-card focus-visible:after:outline-2 focus-visible:after:outline-brand"
      >
        <span className="flex items-center gap-2.5">
          <ProviderLogo type={cloudType(cloud.id)} />
          <span className="min-w-0 flex-1">
            <span className="block truncate text-title leading-5 font-semibold">{cloud.name}</span>
            <span
              className={cn(
                'line-clamp-2 text-caption text-balance text-muted-foreground',
                worst === 'outage' && 'text-destructive',
                worst === 'degraded' && 'text-warning',
                worst === 'info' && 'text-info',
              )}
            >
              {subtitle()}
            </span>
          </span>
          <span aria-hidden className={cn('size-2.5 shrink-0 rounded-full', DOT_COLOR[worst])} />
        </span>
        <span aria-hidden className="mt-3 flex h-8 gap-px">
          {dayBars(cloud, days, now).map((state, index) => (
            <span key={index} data-state={state} className={cn('min-w-0 flex-1 rounded-[1px]', BAR_COLOR[state])} />
          ))}
        </span>
        <span className="tnum mt-2 flex justify-between gap-2 text-[11px] text-muted-foreground">
          <span>{t('cloudHealthWeb.daysAgo', { window: days })}</span>
          <span>
            {cloud.history ? t('cloudHealthWeb.incidentsN', { n: incidents.length }) : t('cloudHealthWeb.ongoingOnly')}
          </span>
          <span>{t('cloudHealthWeb.today')}</span>
        </span>
      </button>
      {page && (
        <ExternalLink href={page} className="relative">
          {t('cloudHealthWeb.officialPage')}
        </ExternalLink>
      )}
    </article>
  );
}
