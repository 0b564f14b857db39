/*
 * Draws a service as a row: name and code, a badge, a strip of day bars and the uptime.
 * `sortedWindow` supplies the days, and badge, bars and percentage all follow from `isDown` on
 * that same list, so they can't disagree. A click on an event bar hands its text to the parent.
 */
import { useTranslation } from 'react-i18next';
import type { ServiceStatus } from '#page/api/ToolsService.ts';
import { Badge } from '#page/components/Badge.tsx';
import { cn } from '#page/components/classNames.ts';
import { availability, isDown, sortedWindow } from './statusDays.ts';

interface ServiceRowProps {
  svc: ServiceStatus;
  /** Has no line above it. */
  first: boolean;
  /**
   * Gets the text of the event itself, not its day.
   */
  onOpenEvent: (markdown: string) => void;
}

/** One service, a bar for each of its days. */
export function ServiceRow({ svc, first, onOpenEvent }: ServiceRowProps) {
  const { t } = useTranslation('bills');
  // The newest 90 days at most, oldest first, so time runs from left to right.
  const days = sortedWindow(svc);
  // Counts the whole window: the badge tells of an event even if it was weeks ago. Three such days
  // in 90 give 96.67%.
  const eventDays = days.filter(isDown).length;
  // In a narrow container there are two columns, and bars and uptime each take a line of their
  // own; from 860px on, all four parts stand side by side.
  return (
    <li
      className={cn(
        'grid grid-cols-[minmax(0,1fr)_auto] items-center gap-x-4 gap-y-2 px-4 py-3',
        '@min-[860px]:grid-cols-[13rem_6.5rem_minmax(0,1fr)_9rem]',
        !first && 'border-t border-rule',
      )}
    >
      <div className="min-w-0">
        <div className="truncate font-semibold" title={svc.serviceName}>
          {svc.serviceName}
        </div>
        <div className="truncate font-mono text-[11px] text-muted-foreground">{svc.serviceCode}</div>
      </div>
      <Badge variant={eventDays ? 'destructive' : 'success'} className="justify-self-start">
        <span aria-hidden className="size-1.5 rounded-full bg-current" />
        {t(eventDays ? 'cloudHealth.event' : 'cloudHealth.operational')}
      </Badge>
      <div className="col-span-2 flex h-7 gap-px @min-[860px]:col-span-1">
        {days.map(day => {
          const down = isDown(day);
          // Serves as the tooltip; event bars put the service name before it for screen readers,
          // where bars of different services would otherwise sound alike.
          const label = `${day.date} · ${t(down ? 'cloudHealth.event' : 'cloudHealth.operational')}`;
          // The bars share the width evenly, so fewer days make wider bars.
          const look = 'h-full min-w-0 flex-1 rounded-[1px]';
          // Event days are buttons and can be reached by keyboard; quiet days have nothing to
          // open. `isDown` has already found text, which is why `eventMarkdown!` holds.
          return down ? (
            <button
              key={day.date}
              type="button"
              title={label}
              aria-label={`${svc.serviceName} · ${label}`}
              onClick={() => onOpenEvent(day.eventMarkdown!)}
              className={cn(look, 'bg-destructive hover:brightness-115')}
            />
          ) : (
            <span key={day.date} title={label} className={cn(look, 'bg-success/35')} />
          );
        })}
      </div>
      <div className="tnum col-span-2 text-right text-caption text-muted-foreground @min-[860px]:col-span-1">
        <span className="font-mono font-semibold text-foreground">{`${availability(eventDays, days.length)}%`}</span>{' '}
        {t('cloudHealth.uptime')}
      </div>
    </li>
  );
}
