/*
 * Shows one chosen provider: a headline with its latest event days, a searchable list of services
 * and a drawer with the text of an event. Two requests feed it, a summary by day for the headline
 * and the days of the separate services for the rest; nothing of either is drawn until both have
 * answered. Choice, search text and opened event are held here, and `openEvent` is the one way to
 * the drawer, both from the headline's buttons and from the bars of a service.
 */
import { Search } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type ServiceStatus, ToolsService } from '#page/api/ToolsService.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { Input } from '#page/components/Input.tsx';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { useToday } from '#page/components/useToday.ts';
import { EventDrawer } from './EventDrawer.tsx';
import { Headline } from './Headline.tsx';
import { ProviderChoice } from './ProviderChoice.tsx';
import { ServiceRow } from './ServiceRow.tsx';
import { listedServices, recentEventDays, WINDOW } from './statusDays.ts';

const PROVIDERS = ['AlibabaCloud', 'HuaweiCloud', 'TencentCloud'] as const;
/**
 * Takes the place of a missing service list, which then ends in the line that nothing matches.
 */
const NONE: readonly ServiceStatus[] = [];

/** The health of one provider at a time, from engines that don't collect the status feed. */
export function CloudHealthStatus() {
  const { t } = useTranslation('bills');
  const [provider, setProvider] = useState<string>(PROVIDERS[0]);
  // Kept outside the answers, so a search outlasts a change of provider.
  const [search, setSearch] = useState('');
  // The text stays while the drawer slides away.
  const [event, setEvent] = useState({ open: false, markdown: '' });
  // Replaces text and flag together, so the drawer never opens with the text of an earlier event.
  const openEvent = (markdown: string) => setEvent({ open: true, markdown });
  const date = useToday();

  // The summary is asked without a day, so it depends on the provider alone.
  const summary = useAsyncData(() => ToolsService.listStatusSum(provider), [provider], {
    name: ['statusSum'],
  });
  // This answer belongs to a day as well: `date` is in the dependencies because the request
  // carries it.
  const perService = useAsyncData(() => ToolsService.listStatusByService(provider, date), [provider, date], {
    name: ['statusByService'],
  });

  // Called as a function, not used as a component: a component defined in here would be a new type
  // on each render, and React would mount the search field anew, losing its focus at every key.
  const body = () => {
    // Waiting for both avoids a headline above an empty list; the two blocks hold the places of
    // the headline and the list.
    if (summary.loading || perService.loading) {
      return (
        <>
          <Skeleton className="h-[76px] rounded-card" />
          <Skeleton className="h-[420px] rounded-card" />
        </>
      );
    }
    // If both fail, the summary's cause is the one shown.
    const cause = summary.cause ?? perService.cause;
    // An answer without data counts as a failure too, even if no cause is known. Past this check
    // both `data` are set, which the code below relies on. Retrying asks for both, since either
    // may be what is missing.
    if (cause || !summary.data || !perService.data) {
      return (
        <StatePanel
          kind="error"
          error={cause}
          title={t('cloudHealth.loadFailed')}
          description={t('cloudHealth.loadFailedDesc')}
          onRetry={() => Promise.all([summary.refresh(), perService.refresh()])}
        />
      );
    }
    const services = perService.data.data?.byService ?? NONE;
    // The search narrows the list alone; the event days in the headline come from the unfiltered
    // `services`.
    const listed = listedServices(services, search);
    // Inside the list of event days, `date` is the day of those events and hides the outer `date`,
    // which is today's.
    return (
      <>
        <Headline provider={provider} byDate={summary.data.data?.summary?.byDate} today={date}>
          {recentEventDays(services).map(({ date, events }) => (
            <div key={date} className="border-t border-rule py-3 pr-4 pl-5">
              <div className="flex flex-wrap items-baseline gap-2 text-caption text-muted-foreground">
                <span className="text-[11px] font-semibold tracking-wide uppercase">
                  {t('cloudHealth.recentEvents')}
                </span>
                <span className="font-mono text-foreground">{date}</span>
                <span>{t('cloudHealth.servicesAffected', { n: events.length })}</span>
              </div>
              <div className="mt-2 flex flex-wrap gap-1.5">
                {events.map(({ serviceName, eventMarkdown }) => (
                  <button
                    key={serviceName}
                    type="button"
                    onClick={() => openEvent(eventMarkdown)}
                    className="h-6 max-w-full truncate rounded-control bg-warning/12 px-2 text-caption text-warning-ink hover:bg-warning/20"
                  >
                    {serviceName}
                  </button>
                ))}
              </div>
            </div>
          ))}
        </Headline>
        <div className="relative max-w-md">
          <Search
            aria-hidden
            className="pointer-events-none absolute top-1/2 left-3 size-4 -translate-y-1/2 text-muted-foreground"
          />
          <Input
            className="pl-9"
            value={search}
            aria-label={t('cloudHealth.searchPlaceholder')}
            placeholder={t('cloudHealth.searchPlaceholder')}
            onChange={change => setSearch(change.target.value)}
          />
        </div>
        <div className="rounded-card border border-border bg-card">
          {listed.length === 0 ? (
            <p className="px-4 py-8 text-center text-muted-foreground">{t('cloudHealth.noMatching')}</p>
          ) : (
            <ul>
              {listed.map((service, index) => (
                <ServiceRow key={service.serviceCode} svc={service} first={index === 0} onOpenEvent={openEvent} />
              ))}
            </ul>
          )}
        </div>
        <div className="flex flex-wrap items-center gap-x-4 gap-y-1 px-1 text-caption text-muted-foreground">
          <span className="inline-flex items-center gap-1.5">
            <span aria-hidden className="size-2.5 rounded-[3px] bg-success/35" />
            {t('cloudHealth.operational')}
          </span>
          <span className="inline-flex items-center gap-1.5">
            <span aria-hidden className="size-2.5 rounded-[3px] bg-destructive" />
            {t('cloudHealth.eventClickDetails')}
          </span>
          <span className="ml-auto font-mono">{t('cloudHealth.lastDays', { window: WINDOW })}</span>
        </div>
      </>
    );
  };
  return (
    <div className="@container flex flex-col gap-3">
      <ProviderChoice providers={PROVIDERS} value={provider} onChange={setProvider} />
      {body()}
      <EventDrawer open={event.open} md={event.markdown} onClose={() => setEvent({ ...event, open: false })} />
    </div>
  );
}
