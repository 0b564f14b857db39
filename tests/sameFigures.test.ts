/*
 * Walks through three scopes with one visitor, who gathers what the views say of the same costs in
 * one `Findings`, so that figures can also be compared from one visit to the next.
 */
import { expect, test } from 'vitest';
import { startDataTools } from '../tools/walk/dataTools.ts';
import { Findings } from '../tools/walk/Findings.ts';
import { report } from '../tools/walk/report.ts';
import { account, allAccounts, organisation } from '../tools/walk/subjects.ts';
import { startTour } from '../tools/walk/tour.ts';
import { Visitor } from '../tools/walk/Visitor.ts';

// A few steps of `npm run walk`, which knows many more.
test('what one view says of a cost no other view contradicts, and rows add up to what they open from', async () => {
  // A fixed day keeps the periods below current: December 2026 lies in its fourth quarter.
  const setting = { today: '2026-12-24', timeZone: 'Europe/Berlin' };
  await using tour = await startTour(setting);
  const findings = new Findings();
  await using tools = await startDataTools(tour, setting);
  const visitor = new Visitor(tour, tools, findings, setting);
  const shown = { metric: 'payment', currency: 'USD' } as const;
  await visitor.visit({ ...shown, scope: allAccounts, period: '2026-12' });
  await visitor.visit({ ...shown, scope: account('acc-azure-office'), period: '2026-Q4' });
  await visitor.visit({ ...shown, scope: organisation('org-platforms'), period: '2026-12' });
  expect(report(findings.contradictions())).toBe('');
  // Without enough compared pairs, an empty report would prove nothing.
  expect(findings.pairs).toBeGreaterThan(100);
});
