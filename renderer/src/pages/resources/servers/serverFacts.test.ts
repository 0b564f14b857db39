import { expect, test } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import { fmtBw, networkFacts } from './serverFacts.ts';

test.each([
  { cap: 10, peak: 8000, near: true },
  { cap: 10, peak: 7999, near: false },
  { cap: 0, peak: 9000, near: false },
  { cap: 10, peak: undefined, near: false },
])('a peak of $peak kbps is near a cap of $cap Mbps: $near', ({ cap, peak, near }) => {
  const metrics = { netOutKbps: { available: true, avg: 1, p95: 2, ...(peak && { max: peak }) } };
  expect(networkFacts(i18n.getFixedT('en', 'resource'), cap, metrics)).toHaveLength(near ? 1 : 0);
});

test.each([
  [999.4, '999 kbps'],
  [1000, '1 Mbps'],
  [1500, '2 Mbps'],
])('%s kbps read %s', (kbps, label) => expect(fmtBw(kbps)).toBe(label));
