import { isSame } from '#page/api/isSame.ts';
import type { ReportFields, ReportSubscription } from '#page/api/notificationRecords.ts';
import { type ReportForm, reportFields, reportForm, type ReportTargets, storedPart } from './reportForm.ts';

/** What a report covers. It is one choice in several fields. */
const COVERAGE = [
  'accountId',
  'accountGroupBy',
  'accountIds',
  'groupBys',
  'domainId',
  'unitId',
  'sharedAccountId',
  'sharedGroupBy',
  'sharedUnitId',
] as const;

/** What the user has made of `before`, on top of the report as it is stored now. */
export function changedReport(
  stored: ReportSubscription,
  before: ReportForm,
  form: ReportForm,
  targets: ReportTargets,
): ReportFields {
  const now = reportForm({ stored });
  const newest = <Name extends keyof ReportForm>(name: Name) =>
    isSame(form[name], before[name]) ? now[name] : form[name];
  const details = {
    name: newest('name'),
    currency: newest('currency'),
    language: newest('language'),
    schedule: newest('schedule'),
  };
  const fields = reportFields({ ...form, ...details }, targets, stored);
  const keepsTheirs =
    COVERAGE.every(name => isSame(form[name], before[name])) && COVERAGE.some(name => !isSame(now[name], before[name]));
  if (!keepsTheirs) return fields;
  return { ...fields, payload: { ...fields.payload, ...storedPart(stored), toCurrency: details.currency } };
}
