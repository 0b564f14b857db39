/*
 * Shows one charge as a card: account, title, badges and amount at the top, then the fields that
 * entryFields finds worth telling, then optional parts for source resources, changed parameters
 * and history. Whatever the entry lacks is left out. Status and event type are read once at the
 * start and steer the badges and the look of the amount. Section folds the longer lists away.
 */
import { ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { formatCurrency } from '#common/money.ts';
import type { SubscriptionCalendarEntry } from '#page/api/subscriptionCalendar.ts';
import { Badge, type BadgeVariant } from '#page/components/Badge.tsx';
import { cn } from '#page/components/classNames.ts';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { nameText } from '../cards/nameText.ts';
import { entryFields, entryTitle } from './entryFields.ts';

interface SubscriptionResourceCardProps {
  entry: SubscriptionCalendarEntry;
  /**
   * Picks the field that is read from the entry and from each charge in its history, so that both
   * show the same kind of amount. The rows for credits don't depend on it.
   */
  metric: Metric;
}

/**
 * Other recurrence values get the secondary look, and their raw text if there is no translation.
 * The record's type hides that a lookup may give undefined, so keep the fallback where it is used.
 */
const recurrenceLooks: Record<string, BadgeVariant> = { recurring: 'success', first_seen: 'info' };
/**
 * Compared with the event type of the entry and with that of each charge in its history.
 */
const CONFIGURATION_CHANGE = 'configuration_change';

/** One charge for a subscription or a commitment, with what the provider tells about it. */
export function SubscriptionResourceCard({ entry, metric }: SubscriptionResourceCardProps) {
  const { t, i18n } = useTranslation('bills');
  // The three lists may be missing or empty, and either way their part of the card is dropped. The
  // double negation in those tests matters: a bare length of 0 would be printed by React.
  const { accountType, resourceId, recurrenceStatus, sourceResourceIds, changes, history } = entry;
  // Falls back from the resource's name to its id. In the second case the line for the id is left
  // out below, as it would repeat the title.
  const title = entryTitle(entry);
  // Any other status is drawn as posted, with a filled dot and no "≈", and is named by its raw
  // text if it has no translation.
  const forecast = entry.status === 'forecast';
  // Takes precedence over the recurrence: a changed subscription shows the warning badge alone
  // beside its status.
  const changed = entry.eventType === CONFIGURATION_CHANGE;
  // Changes are keyed by component and parameter together, since two components may share a
  // parameter; JSON keeps the pair unambiguous where plain joining might not. A charge in the
  // history counts as the current one if both its date and its month equal the entry's, so a
  // charge without a day is still matched by its month. The note on which months a forecast rests
  // on appears only where there is no history to show.
  return (
    <article aria-label={title} className="rounded-card border border-border text-foreground">
      {accountType && (
        <div className="flex items-center gap-2 border-b border-rule px-3 py-1.5 text-caption text-muted-foreground">
          <ProviderLogo type={accountType} size="xs" />
          <span className="truncate">{entry.accountName || entry.accountId}</span>
        </div>
      )}
      <div className="flex items-start justify-between gap-4 px-3 pt-2.5">
        <div className="min-w-0">
          <h4 className="font-medium wrap-anywhere">{title}</h4>
          {resourceId && resourceId !== title && entry.billingObjectKind !== 'cost_group' && (
            <div className="font-mono text-[11px] leading-4 wrap-anywhere text-muted-foreground select-text">
              {resourceId}
            </div>
          )}
          <div className="mt-1.5 flex flex-wrap gap-1">
            <Badge variant={forecast ? 'info' : 'secondary'}>
              <span
                aria-hidden
                className={cn('size-1.5 rounded-full', forecast ? 'ring-1 ring-current ring-inset' : 'bg-current')}
              />
              {nameText('subscriptionCalendar', entry.status) ?? entry.status}
            </Badge>
            {changed && <Badge variant="warning">{t('subscriptionCalendar.configurationChange')}</Badge>}
            {!changed && recurrenceStatus && (
              <Badge variant={recurrenceLooks[recurrenceStatus] ?? 'secondary'}>
                {nameText('subscriptionCalendar.recurrence', recurrenceStatus) ?? recurrenceStatus}
              </Badge>
            )}
          </div>
        </div>
        <div className={cn('tnum shrink-0 text-title font-semibold', forecast && 'text-expected')}>
          {forecast ? (
            `≈ ${formatCurrency(entry[metric], entry.currency)}`
          ) : (
            <MoneyFigures text={formatCurrency(entry[metric], entry.currency)} />
          )}
        </div>
      </div>
      <dl className="grid grid-cols-[repeat(auto-fill,minmax(180px,1fr))] gap-x-4 gap-y-2 px-3 py-3 text-caption">
        {entryFields(entry, t, i18n.language).map(({ label, value }) => (
          <div key={label} className="min-w-0">
            <dt className="text-muted-foreground">{t(`subscriptionCalendar.${label}`)}</dt>
            <dd className="tnum wrap-anywhere select-text">{value}</dd>
          </div>
        ))}
      </dl>
      {!!sourceResourceIds?.length && (
        <Section title={t('subscriptionCalendar.sourceResourceCount', { count: sourceResourceIds.length })}>
          <ul className="max-h-40 overflow-y-auto font-mono text-[11px] leading-5 select-text">
            {sourceResourceIds.map(id => (
              <li key={id} className="wrap-anywhere">
                {id}
              </li>
            ))}
          </ul>
        </Section>
      )}
      {!!changes?.length && (
        <table className="w-full table-fixed border-t border-rule text-caption">
          <thead className="text-left text-muted-foreground">
            <tr>
              {['parameter', 'before', 'after'].map(column => (
                <th key={column} className="px-3 pt-2 pb-1 font-medium">
                  {t(`subscriptionCalendar.${column}`)}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {changes.map(({ component, parameter, before, after }) => (
              <tr key={JSON.stringify([component, parameter])} className="align-top wrap-anywhere">
                <td className="px-3 pb-2">{nameText('subscriptionCalendar.parameters', parameter) ?? parameter}</td>
                <td className="px-3 pb-2 text-muted-foreground">{before}</td>
                <td className="px-3 pb-2 font-medium">{after}</td>
              </tr>
            ))}
          </tbody>
        </table>
      )}
      {!!history?.length && (
        <Section title={t('subscriptionCalendar.recurrence.history')}>
          <ul className="flex flex-col gap-1">
            {history.map((charge, index) => (
              <li key={index} className="tnum flex flex-wrap items-center gap-2">
                {charge.date || charge.month}
                {charge.eventType === CONFIGURATION_CHANGE && (
                  <Badge variant="warning">{t('subscriptionCalendar.configurationChange')}</Badge>
                )}
                {charge.date === entry.date && charge.month === entry.month && (
                  <Badge variant="secondary">{t('subscriptionCalendar.currentCharge')}</Badge>
                )}
                <span className="ml-auto">{formatCurrency(charge[metric], entry.currency)}</span>
              </li>
            ))}
          </ul>
        </Section>
      )}
      {forecast && !history?.length && (
        <p className="border-t border-rule px-3 py-2 text-caption text-muted-foreground">
          {t('subscriptionCalendar.evidence', { months: entry.historyMonths?.join(', ') ?? '' })}
        </p>
      )}
    </article>
  );
}

/** Opens on demand. */
function Section({ title, children }: { title: string; children: ReactNode }) {
  // The browser keeps the open state of a details element, so React needs none. The children are
  // rendered even while it is closed; only their display waits. The chevron turns through the
  // group-open class, which depends on "group" on the outer element.
  return (
    <details className="group border-t border-rule text-caption">
      <summary className="flex list-none items-center gap-1 px-3 py-2 text-muted-foreground hover:text-foreground">
        <ChevronRight aria-hidden className="size-3.5 transition-transform duration-150 group-open:rotate-90" />
        {title}
      </summary>
      <div className="px-3 pb-2.5">{children}</div>
    </details>
  );
}
