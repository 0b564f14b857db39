/*
 * Turns a charge into the labelled texts that its card lists. entryFields puts every candidate
 * into one ordered list, with an empty or false value where there is nothing to tell, and drops
 * those at the end. entryTitle is shared with the card, so an id that already serves as the title
 * isn't repeated among the fields.
 */
import type { TFunction } from 'i18next';
import type { List } from '#common/billRecords.ts';
import { formatCurrency } from '#common/money.ts';
import type { SubscriptionCalendarEntry } from '#page/api/subscriptionCalendar.ts';
import { longMonth } from '#page/components/longDates.ts';
import { nameText } from '../cards/nameText.ts';
import { contractTimeLabel, serviceTimeLabel } from './timeLabels.ts';

export interface EntryField {
  /** The label's key in the group "subscriptionCalendar". */
  label: string;
  value: string;
}

/**
 * Units with a translation; a term in any other unit is left out.
 */
const UNITS = ['year', 'month', 'week', 'day', 'hour', 'minute', 'second'];
/** These say no more than that there is a charge. */
const PLAIN_ITEMS = ['SubscriptionOrder', 'Unknown', 'UnknownTerm', 'unclassified'];

/**
 * A missing list gives undefined and an empty one an empty text; both are dropped later.
 */
const joined = (texts: List<string> | undefined) => texts?.join(' · ');

export const entryTitle = (entry: SubscriptionCalendarEntry) => entry.resourceName || entry.resourceId || '—';

/** What the provider tells of a charge, without what it leaves open. */
export function entryFields(entry: SubscriptionCalendarEntry, t: TFunction<'bills'>, language: string): EntryField[] {
  const title = entryTitle(entry);
  // Leaves out an id that the card's head already shows as title or resource id.
  const ifNew = (id: string) => (id !== title && id !== entry.resourceId ? id : undefined);
  const money = (amount: number) => formatCurrency(amount, entry.currency);
  const { payment, invoice, termDuration, termUnit, item } = entry;
  // An invoice of 100 and a payment of 80 give a fee of 100 and credits of -20.
  const hasCredits = entry.commitmentType === 'CUD' && invoice !== payment;
  // Compared as text so that a duration of 0 counts as given, unlike undefined, null or an empty
  // text.
  const hasTerm = `${termDuration ?? ''}` !== '' && UNITS.includes(termUnit);

  // The order here is the order on the card. Labels must stay unique, as the card uses them for
  // its keys. The date appears only when the day is unknown but the month isn't.
  const fields: [label: string, value: string | null | undefined | false][] = [
    ['account', entry.accountName || entry.accountId],
    ['service', entry.serviceName || entry.serviceCode],
    ['region', entry.regionName || entry.regionCode],
    ['billingObjectKind', entry.billingObjectKind && objectKind(entry, t)],
    ['commitmentArn', ifNew(entry.commitmentArn)],
    ['commitmentId', ifNew(entry.commitmentId)],
    ['billingFrequency', entry.billingFrequency],
    ['commitmentType', entry.commitmentType],
    ['feeBeforeCredits', hasCredits && money(invoice)],
    ['feeCredits', hasCredits && money(payment - invoice)],
    ['contractStart', entry.contractStart && contractTimeLabel(entry.contractStart)],
    ['contractEnd', entry.contractEnd && contractTimeLabel(entry.contractEnd)],
    ['paymentOption', entry.paymentOption],
    ['billingDates', joined(entry.billingDates)],
    [
      'servicePeriods',
      joined(entry.servicePeriods?.map(({ start, end }) => `${serviceTimeLabel(start)} – ${serviceTimeLabel(end)}`)),
    ],
    ['orderIds', joined(entry.orderIds)],
    ['tradeTimes', joined(entry.tradeTimes?.map(serviceTimeLabel))],
    ['specifications', joined(entry.specifications)],
    ['formulas', joined(entry.formulas)],
    ['term', hasTerm && `${termDuration} ${t(`subscriptionCalendar.units.${termUnit}`)}`],
    ['date', !entry.date && entry.month && longMonth(entry.month, language)],
    ['item', !PLAIN_ITEMS.includes(item) && (nameText('subscriptionCalendar.items', item) ?? item)],
  ];
  return fields.flatMap(([label, value]) => (value ? [{ label, value }] : []));
}

/**
 * The support plan is recognised by its service code in any case and overrides the kind given; a
 * kind without a translation is shown as it stands.
 */
function objectKind({ serviceCode, billingObjectKind }: SubscriptionCalendarEntry, t: TFunction<'bills'>): string {
  if (serviceCode?.toLowerCase() === 'awssupportenterprise') return t('bills:subscriptionCalendar.supportPlan');
  return nameText('subscriptionCalendar.objectKinds', billingObjectKind) ?? billingObjectKind;
}
