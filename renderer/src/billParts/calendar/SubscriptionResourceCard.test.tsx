/*
 * Renders the card for variations of one entry and compares its text. The first table of cases
 * looks only at the label and value pairs, the second at the text of the whole card, where the
 * order of badges, amount and history counts too.
 */
import { render } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import type { SubscriptionCalendarEntry } from '#page/api/subscriptionCalendar.ts';
import { i18n } from '#page/config/i18n.ts';
import { SubscriptionResourceCard } from './SubscriptionResourceCard.tsx';

// The expected texts are English, so the language is set before each case.
beforeEach(async () => {
  await i18n.changeLanguage('en');
});

/**
 * Payment and invoice differ by 20, which shows up as credits only once a case makes the entry a
 * CUD commitment.
 */
const entry = {
  id: '1',
  month: '2025-03',
  date: '2025-03-05',
  status: 'actual',
  item: 'SubscriptionOrder',
  resourceId: 'i-1',
  resourceName: 'web-1',
  payment: 80,
  invoice: 100,
  currency: 'USD',
} as SubscriptionCalendarEntry;

/**
 * The metric is payment, so the head reads $80.00 and not $100.00.
 */
const show = (fields: Partial<SubscriptionCalendarEntry>) =>
  render(<SubscriptionResourceCard entry={{ ...entry, ...fields }} metric="payment" />).container;

/**
 * textContent joins label and value without a space, hence "Billing itemRefund".
 */
const termsOf = (container: HTMLElement) => [...container.querySelectorAll('dl > div')].map(pair => pair.textContent);

// An empty list asserts that no pair is shown at all. The commitment with credits repeats the
// resource's id and name as its own ids, so neither appears again. 16:00 UTC on 4 March is
// midnight on the 5th in UTC+8, and texts that aren't times come through unchanged.
test.each<{ case: string; fields: Partial<SubscriptionCalendarEntry>; shows: string[] }>([
  { case: 'a plain order', fields: {}, shows: [] },
  { case: 'a refund', fields: { item: 'Refund' }, shows: ['Billing itemRefund'] },
  { case: 'an item unknown here', fields: { item: 'Tax: v1.2' }, shows: ['Billing itemTax: v1.2'] },
  { case: 'a charge without a day', fields: { date: '' }, shows: ['Billing dateMarch 2025'] },
  { case: 'a year', fields: { termDuration: 1, termUnit: 'year' }, shows: ['Subscription term1 year(s)'] },
  { case: 'a term in no known unit', fields: { termDuration: 12, termUnit: 'unknown' }, shows: [] },
  {
    case: 'a commitment with credits',
    fields: { commitmentType: 'CUD', commitmentArn: 'i-1', commitmentId: 'web-1' },
    shows: ['Commitment typeCUD', 'Fee before credits$100.00', 'Credits / adjustments-$20.00'],
  },
  {
    case: 'a commitment without credits',
    fields: { commitmentType: 'CUD', payment: 100 },
    shows: ['Commitment typeCUD'],
  },
  {
    case: 'times, those of contracts in UTC and all others in Chinese time',
    fields: {
      contractStart: '2025-01-01T00:00:00Z',
      contractEnd: 'next year',
      servicePeriods: [{ start: '2025-03-04T16:00:00Z', end: 'open' }],
    },
    shows: [
      'Contract start01/01/2025, 00:00:00 (UTC)',
      'Contract endnext year',
      'Service period03/05/2025, 00:00:00 (UTC+8) – open',
    ],
  },
  {
    case: 'a support plan',
    fields: { billingObjectKind: 'cost_group', serviceCode: 'AWSSupportEnterprise' },
    shows: ['ServiceAWSSupportEnterprise', 'Billing objectSupport plan'],
  },
])('$case', ({ fields, shows }) => expect(termsOf(show(fields))).toEqual(shows));

// A configuration change hides the recurrence badge even though the entry is recurring. In the
// last case the row for 2025-03 has the entry's month and its empty date, which makes it the
// current charge; its $7.00 is the payment, not the invoice of 9. The history's text is found
// although its section is closed.
test.each<{ case: string; fields: Partial<SubscriptionCalendarEntry>; shows: string }>([
  {
    case: 'a posted charge',
    fields: { recurrenceStatus: 'recurring' },
    shows: 'web-1i-1PostedRecurring subscription$80.00',
  },
  {
    case: 'a change of configuration',
    fields: { recurrenceStatus: 'recurring', eventType: 'configuration_change', billingObjectKind: '' },
    shows: 'web-1i-1PostedConfiguration change$80.00',
  },
  {
    case: 'an expected charge of nothing known',
    fields: { status: 'forecast', resourceId: '', resourceName: '', historyMonths: ['2025-01', '2025-02'] },
    shows: '—Forecast≈ $80.00Based on bills from 2025-01, 2025-02.',
  },
  {
    case: 'an expected charge without a day, with its history',
    fields: {
      status: 'forecast',
      date: '',
      history: ['2025-02', '2025-03'].map(month => ({ month, date: '', eventType: '', payment: 7, invoice: 9 })),
    },
    shows:
      'web-1i-1Forecast≈ $80.00Billing dateMarch 2025Subscription history · previous & current month2025-02$7.002025-03Current charge$7.00',
  },
])('the head and foot of $case', ({ fields, shows }) => expect(show(fields).textContent).toBe(shows));
