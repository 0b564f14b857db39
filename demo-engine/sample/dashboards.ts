/*
 * Stores three ready-made dashboards as `dashboard` records. Their panels are written in a short
 * form that leaves out defaults; addSampleDashboards expands each one and hands a dashboard's
 * whole panel list to addRecord as one JSON string. The record ids are fixed, and addSampleCompany
 * truncates `records` before it calls this.
 */
import type { Queries } from '../database.ts';
import { addMonths } from '../days.ts';
import { addRecord } from '../records.ts';

/**
 * `at` counts in grid units; the rows below add up to a width of 24. The union ties each source
 * type to the fields that it needs.
 */
type Panel = { title: string; auto?: boolean; chart?: string; at: [x: number, y: number, w: number, h: number] } & (
  | { type: 'pBills'; groupBy: string }
  | { type: 'dBills'; domainId: string; groupBy: string }
  | { type: 'vIzoze'; accountId: string; groupBy?: string }
  | { type: 'chargeItemBills' | 'chargeItemUsageGroup'; accountId: string; serviceName: string }
);

/**
 * Without `as const` the type would widen to string and the spread would no longer fit Panel.
 */
const larkfield = { type: 'dBills', domainId: 'org-larkfield', groupBy: 'unit' } as const;

const review: Panel[] = [
  { title: 'Cost per cost center and day', chart: 'bar', at: [0, 0, 16, 7], ...larkfield },
  { title: 'Share of each cost center', chart: 'pie', at: [16, 0, 8, 7], ...larkfield },
  {
    title: 'All accounts · By cloud vendor',
    auto: true,
    chart: 'treemap',
    at: [0, 7, 9, 8],
    type: 'pBills',
    groupBy: 'provider',
  },
  {
    title: 'Larkfield Shop · Account total cost · Payment (cash)',
    auto: true,
    at: [9, 7, 7, 8],
    type: 'vIzoze',
    accountId: 'acc-aws-shop',
  },
  {
    title: 'Larkfield Assistants · Responses API · Payment (cash)',
    auto: true,
    at: [16, 7, 8, 8],
    type: 'chargeItemBills',
    accountId: 'acc-openai-assist',
    serviceName: 'Responses API',
  },
  {
    title: 'Larkfield Shop · Amazon CloudFront · Usage',
    auto: true,
    at: [0, 15, 12, 5],
    type: 'chargeItemUsageGroup',
    accountId: 'acc-aws-shop',
    serviceName: 'Amazon CloudFront',
  },
  {
    title: 'Data platform · BigQuery · Payment (cash)',
    auto: true,
    chart: 'bar',
    at: [12, 15, 12, 5],
    type: 'chargeItemBills',
    accountId: 'acc-gcp-data',
    serviceName: 'BigQuery',
  },
];

const samples: { id: string; name: string; months: number; panels: Panel[] }[] = [
  { id: 'dash-review', name: 'Monthly review', months: 0, panels: review },
  {
    id: 'dash-vendors',
    name: 'Cloud vendors',
    months: 1,
    panels: [
      { title: 'Total of all accounts', at: [0, 0, 24, 6], type: 'pBills', groupBy: 'total' },
      { title: 'Cost per vendor', chart: 'pie', at: [0, 6, 12, 8], type: 'pBills', groupBy: 'provider' },
      { title: 'Cost per account', chart: 'bar', at: [12, 6, 12, 8], type: 'pBills', groupBy: 'account' },
    ],
  },
  { id: 'dash-draft', name: 'Storefront costs before and after the move to Frankfurt', months: 5, panels: [] },
];

export async function addSampleDashboards(queries: Queries, today: string): Promise<void> {
  for (const { id, name, months, panels } of samples) {
    // What is left in `source` after the display fields are taken out belongs to the data source.
    // It is spread after the defaults, so a panel's own accountId replaces the empty one; dBills
    // also gets a rulesetId made from its domain, here `rules-org-larkfield`.
    const stored = panels.map(({ title, auto = false, chart = 'line', at: [x, y, w, h], ...source }, index) => ({
      id: index + 1,
      title,
      titleAuto: auto,
      description: '',
      chartType: chart,
      gridPos: { x, y, w, h },
      dataSource: {
        uniqId: 'accountId' in source ? source.accountId : '',
        accountId: '',
        rbacAccessId: '',
        isFilterSupported: true,
        filterDimensions: [],
        ...source,
        ...(source.type === 'dBills' && { rulesetId: `rules-${source.domainId}` }),
      },
    }));
    // Always the first of a month: with today 2026-03-18 and months 5 it is 2025-10-01T08:15:00Z.
    const createdAt = `${addMonths(today.slice(0, 7), -months)}-01T08:15:00Z`;
    await addRecord(queries, 'dashboard', { name, desc: '', panels: JSON.stringify(stored) }, { id, createdAt });
  }
}
