/*
 * Gathers the recent incidents of the given clouds into one list, sorts them and renders a card
 * for each, or a line saying there are none. The count in the header is taken after filtering, so
 * it matches the rows below. Dates are written in the page's language.
 */
import { useTranslation } from 'react-i18next';
import type { StatusCloud, StatusIncident } from '#page/api/ToolsService.ts';
import { IncidentCard } from './IncidentCard.tsx';
import { RECENT_DAYS, recent } from './incidentDays.ts';
import { durationText, incidentDate } from './incidentTimes.ts';

interface IncidentListProps {
  /**
   * Already narrowed by the parent: a single cloud if one is chosen, else all in view.
   */
  clouds: readonly StatusCloud[];
  /** The one provider that was chosen. */
  heading: string | undefined;
  now: number;
}

/**
 * Keeps the provider beside its incident once the clouds are merged, since the row needs its name
 * and logo.
 */
interface ListedIncident {
  cloud: StatusCloud;
  inc: StatusIncident;
}

/** What goes on stands first, then the latest. */
function byUrgency({ inc: one }: ListedIncident, { inc: other }: ListedIncident): number {
  // Compares only whether each has ended, not when. If exactly one has, it goes after the other,
  // however late it began.
  if (!one.end !== !other.end) return one.end ? 1 : -1;
  if (one.start === other.start) return 0;
  // The later start comes first. The texts are compared as they are, which follows time only while
  // they share one sortable form, as ISO times in UTC do.
  return one.start < other.start ? 1 : -1;
}

/** The incidents of the last days. */
export function IncidentList({ clouds, heading, now }: IncidentListProps) {
  const { t, i18n } = useTranslation('bills');
  const when = (time: string) => incidentDate(time, i18n.language);
  const listed = clouds
    .flatMap(cloud => (cloud.incidents ?? []).filter(inc => recent(inc, now)).map(inc => ({ cloud, inc })))
    .toSorted(byUrgency);
  // An ended incident shows its start and how long it lasted, an open one only since when.
  const timeText = ({ start, end }: StatusIncident) =>
    end ? `${when(start)} · ${durationText(start, end, t)}` : t('cloudHealthWeb.since', { time: when(start) });
  // The key joins both ids because incident ids may repeat between providers: '1' can belong to
  // two clouds at once.
  return (
    <section className="overflow-hidden rounded-card border border-border bg-card">
      <header className="flex h-10 items-center gap-2.5 px-4">
        <h2 className="truncate text-title font-semibold">
          {heading && `${heading} · `}
          {t('cloudHealthWeb.incidents')}
        </h2>
        <span className="tnum shrink-0 text-caption text-muted-foreground">
          {t('cloudHealthWeb.incidentCount', { n: listed.length, window: RECENT_DAYS })}
        </span>
      </header>
      {listed.length === 0 ? (
        <p className="border-t border-rule px-4 py-6 text-center text-muted-foreground">
          {t('cloudHealthWeb.noIncidents', { window: RECENT_DAYS })}
        </p>
      ) : (
        <ul>
          {listed.map(({ cloud, inc }) => (
            <IncidentCard key={`${cloud.id} ${inc.id}`} inc={inc} cloud={cloud} time={timeText(inc)} when={when} />
          ))}
        </ul>
      )}
    </section>
  );
}
