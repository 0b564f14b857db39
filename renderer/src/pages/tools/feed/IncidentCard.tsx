/*
 * Shows one incident as a row that is a button, and under it, once opened, a panel with the
 * provider's updates. The closed row holds the severity, the provider, the time, the title and a
 * limited number of services and regions; the panel adds the remaining services and a link to the
 * provider's page. Times arrive ready from the list, as text for the row and as a function for the
 * updates. Whether it is open is the card's only state.
 */
import { ChevronRight } from 'lucide-react';
import { useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { StatusCloud, StatusIncident } from '#page/api/ToolsService.ts';
import { Badge } from '#page/components/Badge.tsx';
import { cn } from '#page/components/classNames.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { ExternalLink } from '../ExternalLink.tsx';
import { cloudType } from './clouds.ts';
import { severityOf } from './incidentDays.ts';
import { IncidentMarkdown } from './IncidentMarkdown.tsx';
import { PILL } from './tones.ts';

/**
 * Services past this number are counted in the row and named in the panel.
 */
const MOST_SERVICES = 4;
/**
 * Limits the regions in the row, which gives no count of further ones.
 */
const MOST_REGIONS = 3;

interface IncidentCardProps {
  inc: StatusIncident;
  /**
   * Whose incident it is; its id picks the logo, and its name stands before the time.
   */
  cloud: StatusCloud;
  /** When it was, in words. */
  time: string;
  /** Writes a moment. */
  when: (time: string) => string;
}

/**
 * Shared by services, regions and the "more" count so that they line up. `max-w-full` keeps a long
 * name within the row, where the inner span can cut it short.
 */
const chip = 'inline-flex h-5 max-w-full items-center rounded-[5px] px-1.5 text-[11px]';

/**
 * Used in both the row and the panel, so a service looks the same in either place.
 */
function Service({ name }: { name: string }) {
  return (
    <span className={cn(chip, 'bg-foreground/7 text-muted-on-shell')}>
      <span className="truncate">{name}</span>
    </span>
  );
}

/** A row that unfolds into what the provider wrote about the incident. */
export function IncidentCard({ inc, cloud, time, when }: IncidentCardProps) {
  const { t } = useTranslation('bills');
  // Each card opens by itself, so several can be open at once. The list keys cards by cloud and
  // incident, which keeps an open one open when a refresh changes the order.
  const [open, setOpen] = useState(false);
  // Unique to each card, as the button must point at its own panel among many.
  const panelId = useId();
  // The provider may give none of these three lists; empty ones spare the code below any further
  // check.
  const services = inc.services ?? [];
  const regions = inc.regions ?? [];
  const updates = inc.updates ?? [];
  // With six services, s1 to s4 stay in the row and this holds s5 and s6, shown there as "+2".
  // With four or fewer it is empty, and both the count and the panel's extra chips are left out.
  const furtherServices = services.slice(MOST_SERVICES);
  // Empty for a severity that isn't recognised; the badge then shows the provider's own word in
  // the style for 'unknown' rather than a translated one.
  const severity = severityOf(inc);
  // The panel exists only while open, so `aria-controls` is left out otherwise and never names a
  // missing element. The panel follows the button instead of sitting inside it, since it can
  // contain links. An incident without an end is marked as ongoing here without a check of its
  // age, because the list has already left out those that aren't recent.
  return (
    <li className="border-t border-rule">
      <button
        type="button"
        aria-expanded={open}
        aria-controls={open ? panelId : undefined}
        onClick={() => setOpen(!open)}
        className="flex w-full items-center gap-3 px-4 py-2 text-left transition-colors duration-150 hover:bg-accent/40 focus-visible:-outline-offset-2"
      >
        <ProviderLogo type={cloudType(cloud.id)} />
        <span className="flex min-w-0 flex-1 flex-col gap-x-4 gap-y-1.5 @min-[900px]:flex-row @min-[900px]:items-center">
          <span className="min-w-0 flex-1">
            <span className="flex flex-wrap items-center gap-x-2 gap-y-1 text-caption text-muted-foreground">
              <Badge variant={PILL[severity ?? 'unknown']}>
                {severity ? t(`cloudHealthWeb.severity.${severity}`) : inc.severity}
              </Badge>
              <span className="tnum">
                {`${cloud.name} · ${time}`}
                {!inc.end && <span className="text-destructive">{` · ${t('cloudHealthWeb.ongoing')}`}</span>}
              </span>
            </span>
            <span className="mt-0.5 block font-semibold wrap-anywhere">{inc.title}</span>
          </span>
          {services.length + regions.length > 0 && (
            <span className="flex min-w-0 flex-wrap gap-1.5 @min-[900px]:max-w-[55%] @min-[900px]:justify-end">
              {services.slice(0, MOST_SERVICES).map(name => (
                <Service key={name} name={name} />
              ))}
              {furtherServices.length > 0 && (
                <span className={cn(chip, 'bg-foreground/7 text-muted-on-shell')}>
                  {t('cloudHealthWeb.moreServices', { n: furtherServices.length })}
                </span>
              )}
              {regions.slice(0, MOST_REGIONS).map(name => (
                <span key={name} className={cn(chip, 'border border-border text-muted-foreground')}>
                  <span className="truncate">{name}</span>
                </span>
              ))}
            </span>
          )}
        </span>
        <ChevronRight
          aria-hidden
          className={cn('size-4 shrink-0 text-muted-foreground transition-transform duration-150', open && 'rotate-90')}
        />
      </button>
      {open && (
        <div id={panelId} className="flex flex-col gap-3 pr-4 pb-4 pl-14">
          {furtherServices.length > 0 && (
            <div className="flex flex-wrap gap-1.5">
              {furtherServices.map(name => (
                <Service key={name} name={name} />
              ))}
            </div>
          )}
          {updates.length === 0 && <p className="text-muted-foreground">{t('cloudHealthWeb.noUpdates')}</p>}
          {updates.map((update, index) => (
            <div key={index} className="grid gap-x-4 gap-y-0.5 @min-[700px]:grid-cols-[9.5rem_minmax(0,1fr)]">
              <time className="tnum text-caption leading-5 text-muted-foreground">{when(update.time)}</time>
              <IncidentMarkdown text={update.text} />
            </div>
          ))}
          {inc.url && <ExternalLink href={inc.url}>{t('cloudHealthWeb.viewOnProvider')}</ExternalLink>}
        </div>
      )}
    </li>
  );
}
