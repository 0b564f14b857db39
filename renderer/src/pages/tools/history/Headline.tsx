/*
 * Sums up a provider's window: a coloured strip and icon, a sentence on the days with events, and
 * the uptime. Both figures come from `headline`, which sorts the days and keeps the newest 90, so
 * the caller needs no order. Whatever is passed as children follows inside the same card.
 */
import { Activity } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { StatusDay } from '#page/api/ToolsService.ts';
import { cn } from '#page/components/classNames.ts';
import { providerName } from '#page/config/providers.ts';
import { headline, WINDOW } from './statusDays.ts';

interface HeadlineProps {
  provider: string;
  /**
   * Missing days count as none with events, which gives 0 event days and 100.00%.
   */
  byDate: readonly StatusDay[] | null | undefined;
  /**
   * For display alone: the window is the newest 90 listed days, not 90 days back from this one.
   */
  today: string;
  /** What happened lately, below. */
  children: ReactNode;
}

/** How a provider did over the whole window. */
export function Headline({ provider, byDate, today, children }: HeadlineProps) {
  const { t } = useTranslation('bills');
  // Two event days in 90 give an uptime of 97.78.
  const { eventDays, uptime } = headline(byDate);
  // One text colour paints strip, disc and icon, as their backgrounds use `bg-current`. A single
  // event day anywhere in the window is enough for the warning tone.
  const tone = eventDays ? 'text-warning' : 'text-success';
  return (
    <section className="relative overflow-hidden rounded-card border border-border bg-card">
      <span aria-hidden className={cn('absolute inset-y-0 left-0 w-1 bg-current', tone)} />
      <div className="flex items-center gap-3.5 py-4 pr-4 pl-5">
        <span className={cn('grid size-9 shrink-0 place-items-center rounded-full bg-current/12', tone)}>
          <Activity aria-hidden className="size-4.5" />
        </span>
        <div className="min-w-0 flex-1">
          <h2 className="text-title font-semibold">
            {`${providerName(provider)} — `}
            {eventDays
              ? t('cloudHealth.daysWithEvents', { days: eventDays, window: WINDOW })
              : t('cloudHealth.allOperational')}
          </h2>
          <p className="tnum mt-0.5 text-caption text-muted-foreground">{t('cloudHealth.asOf', { date: today })}</p>
        </div>
        <div className="hidden text-right @min-[860px]:block">
          <div className="tnum font-mono text-[28px] leading-8 font-semibold">{`${uptime}%`}</div>
          <div className="text-caption text-muted-foreground">{t('cloudHealth.uptimeWindow', { window: WINDOW })}</div>
        </div>
      </div>
      {children}
    </section>
  );
}
