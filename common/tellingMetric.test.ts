/*
 * Checks that a question about payments falls back to the invoice only when the days were invoiced
 * and none of them has anything to pay.
 */
import { expect, test } from 'vitest';
import { tellingMetric } from './tellingMetric.ts';

/**
 * An undefined payment becomes a null metric, the shape of one left out.
 */
const day = (payment: number | undefined, invoice: number) => ({
  payment: payment === undefined ? null : { curr: { total: payment } },
  invoice: { curr: { total: invoice } },
});

test.each([
  { case: 'days that credits pay wholly', days: [day(0, 50), day(undefined, 80)], tells: 'invoice' },
  { case: 'days of which one was paid', days: [day(0, 50), day(80, 80)], tells: 'payment' },
  { case: 'days without any costs', days: [day(0, 0)], tells: 'payment' },
])('$case are judged by the $tells', ({ days, tells }) => {
  expect(tellingMetric(days, 'payment')).toBe(tells);
});
