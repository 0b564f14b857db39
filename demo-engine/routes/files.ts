/*
 * Turns accounts, organisation trees, rules and bills into downloads, and takes in uploaded cost
 * reports. The YAML routes collect what the caller may see and serialise it. The Excel routes
 * fetch one month's bill, flatten its groups into rows and pass them to spreadsheet, with
 * billHead, billCells and total keeping the money columns aligned. The two organisation sheets
 * share organisationSheet and differ in where their scope comes from. An upload goes the other
 * way: it is unpacked, read into charges, entered, and followed by a sync job.
 */
import { stringify } from 'yaml';
import { z } from 'zod';
import type { ABill } from '#common/billRecords.ts';
import { grantOf, ownAccount, ownAccounts, readableAccount, type Caller } from '../access.ts';
import { organisationBills } from '../allocation/bills.ts';
import { grantedUnits, readableDomain, readableScope, rulesetOf, rulesetsOf } from '../allocation/domains.ts';
import { describeRules } from '../allocation/overview.ts';
import { nodeIn, treeOf } from '../allocation/tree.ts';
import { accountBills } from '../bills/accountBills.ts';
import { allBills } from '../bills/allBills.ts';
import { bucketsOf } from '../bills/periods.ts';
import { readCostReport } from '../sync/costReport.ts';
import { enterCharges } from '../sync/enteredCharges.ts';
import { unassigned } from '../bills/items.ts';
import { chargedResources } from '../bills/resources.ts';
import { readUsage } from '../bills/usage.ts';
import { csvLine } from '../csvLine.ts';
import { startJob } from '../sync/jobs.ts';
import { conflict, fileAnswer, forbidden, invalid, route, type Route } from '../router.ts';
import { workbook, type Cell, type Money } from '../xlsx.ts';
import { shownAccount } from './accounts.ts';
import { chosenAccounts, shareNarrowing } from './allBills.ts';
import { granularity, includes, text } from './inputs.ts';

const yamlType = 'application/yaml; charset=utf-8';
const excelType = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

/**
 * These four titles must keep the order of the amounts in billCells, since nothing else ties a
 * column to its heading.
 */
const billHead = (currency: string) =>
  ['List price', 'Invoice', 'Coupon', 'Payment'].map(name => `${name} (${currency})`);
/**
 * Price and coupon carry their total directly, while invoice and payment hold it under curr. The
 * money wrapper sets amounts apart from plain numbers such as a usage quantity.
 */
const billCells = ({ price, invoice, coupon, payment }: Pick<ABill, 'price' | 'invoice' | 'coupon' | 'payment'>) =>
  [price, invoice.curr, coupon, payment.curr].map(({ total: money }): Money => ({ money }));

const organisationFile = z.object({ month: z.string(), rulesetId: text, toCurrency: text });

/** Everything that comes or goes as a file. */
export const files: Route[] = [
  route('GET', '/v1/qan/prov/account/download', {}, async call => {
    const accounts = (await ownAccounts(call))
      .map(shownAccount)
      .map(account => ({ ...account, ext: withoutTokens(account.ext) }));
    return fileAnswer('cloud-accounts.yaml', yamlType, stringify({ accounts }));
  }),

  route('GET', '/v1/qan/domain/:domainId/download', {}, async call => {
    const { domain, unitId } = await readableDomain(call, call.params.domainId);
    const { database } = call.engine;
    const [tree, rulesets] = await Promise.all([treeOf(database, domain), rulesetsOf(database, domain.id)]);
    // A caller limited to one unit gets only that branch of the tree. A unit that is no longer in
    // the tree is refused, rather than falling back to the whole organisation.
    const shown = unitId ? nodeIn(tree, unitId) : tree;
    if (!shown) throw forbidden();
    const { children, mounts } = shown;
    const content = { name: domain.data.name, children, mounts, rulesets: rulesets.map(({ data }) => data.name) };
    return fileAnswer(`${domain.data.name}.yaml`, yamlType, stringify(content));
  }),

  route('GET', '/v1/qan/domain/:domainId/ruleset/:rulesetId/download', {}, async call => {
    const { domain, unitId } = await readableDomain(call, call.params.domainId);
    const { database } = call.engine;
    const [ruleset, allowed] = await Promise.all([
      rulesetOf(database, domain.id, call.params.rulesetId),
      grantedUnits(database, domain, unitId),
    ]);
    const content = await describeRules(await call.engine.ready(), domain, ruleset, allowed);
    return fileAnswer(`${ruleset.data.name}.yaml`, yamlType, stringify(content));
  }),

  route('POST', '/v1/qan/domain/:domainId/bill/excel', { body: organisationFile }, call =>
    organisationSheet(call, call.params.domainId, ''),
  ),

  route('POST', '/v1/qan/shared/bill/excel', { body: organisationFile }, async call => {
    // The grant, not the request, supplies the domain and the unit, so a body can't widen what was
    // shared.
    if (!call.accessId) throw forbidden();
    const { data } = await grantOf(call.engine.database, call.user, call.accessId);
    return organisationSheet(call, data.attributes.domainId ?? '', data.attributes.unitId ?? '');
  }),

  route(
    'GET',
    '/v1/qan/prov/account/:accountId/bill/excel',
    {
      query: z.object({
        month: z.string(),
        currency: text,
        groupBy: text.transform(name => name || 'service'),
      }),
    },
    async call => {
      const account = await readableAccount(call, call.params.accountId);
      const { month, currency, groupBy: name } = call.query;
      const { database, today } = await call.engine.ready();
      // Start and end are the same month, so the first bucket is the one wanted. It may be
      // missing, and then the rows and the total stay empty.
      const [bill] = await accountBills(database, account, today, {
        granularity: 'monthly',
        timePeriod: { start: month, end: month },
        groupBy: name,
        toCurrency: currency,
        narrowing: account.narrowing,
        skipRows: true,
      });
      const rows = (bill?.groups ?? []).map(group => [group.groupKey.key, group.groupKey.desc, ...billCells(group)]);
      return spreadsheet(account.data.name, month, [
        ['Group', 'Description', ...billHead(currency || account.data.currency)],
        ...rows,
        total(2, bill),
      ]);
    },
  ),

  route(
    'GET',
    '/v1/qan/prov/account/:accountId/usage/excel',
    { query: z.object({ month: z.string(), serviceName: text, currency: text }) },
    async call => {
      const account = await readableAccount(call, call.params.accountId);
      const { month, serviceName, currency } = call.query;
      const { database, today } = await call.engine.ready();
      // An empty service name means no filter at all, so the dimension is left out instead of
      // being matched against an empty text.
      const [bucket] = await readUsage(database, account, today, {
        granularity: 'monthly',
        timePeriod: { start: month, end: month },
        groupBy: 'service',
        toCurrency: currency,
        includes: { dimensions: serviceName ? [{ key: 'service', values: [serviceName] }] : [] },
        narrowing: account.narrowing,
        skipDetail: true,
      });
      const rows = (bucket?.byGroup ?? []).map(row => {
        // A row has room for one quantity and its unit, so only the first usage entry is taken.
        // Without one, the sheet shows 0 and no unit.
        const [usage] = row.usageByUnit ?? [];
        return [
          row.serviceName ?? '',
          row.chargeItemName ?? '',
          usage?.curr ?? 0,
          usage?.unit ?? '',
          ...billCells(row.bill),
        ];
      });
      return spreadsheet(`${account.data.name} usage`, month, [
        ['Service', 'Charge item', 'Usage', 'Unit', ...billHead(currency || account.data.currency)],
        ...rows,
      ]);
    },
  ),

  route(
    'POST',
    '/v1/qan/prov/bill/excel',
    { body: shareNarrowing.extend({ month: z.string(), toCurrency: text.transform(code => code || 'USD') }) },
    async call => {
      const { month, toCurrency: currency } = call.body;
      const accounts = await chosenAccounts(call, call.body);
      const { database, today } = await call.engine.ready();
      const [bill] = await allBills(database, accounts, today, {
        granularity: 'monthly',
        timePeriod: { start: month, end: month },
        groupBy: 'service',
        toCurrency: currency,
      });
      // One row for each group of each account, with the account's name and type repeated so that
      // the sheet can be sorted and filtered. The key stands in where a group has no description.
      const rows = (bill?.vIzoze ?? []).flatMap(account =>
        (account.groups ?? []).map(group => [
          account.name,
          account.type,
          group.groupKey.desc || group.groupKey.key,
          ...billCells(group),
        ]),
      );
      return spreadsheet('All accounts', month, [
        ['Account', 'Provider', 'Service', ...billHead(currency)],
        ...rows,
        total(3, bill),
      ]);
    },
  ),

  route(
    'POST',
    '/v1/qan/prov/account/:accountId/bills/untagged-resource-csv',
    { body: z.object({ granularity, tagKey: z.string(), timestamp: z.string(), includes }) },
    async call => {
      const account = await readableAccount(call, call.params.accountId);
      const { tagKey, timestamp, ...query } = call.body;
      // The timestamp only points into a period. The bucket widens it to the first and last day of
      // that period at the chosen granularity.
      const buckets = bucketsOf(query.granularity, { start: timestamp, end: timestamp });
      const { database, today } = await call.engine.ready();
      const resources = await chargedResources(database, account, today, {
        timePeriod: { start: buckets.firstDay(timestamp), end: buckets.lastDay(timestamp) },
        comparison: undefined,
        toCurrency: '',
        includes: { ...query.includes, tag: { key: tagKey, values: [unassigned] } },
        narrowing: account.narrowing,
      });
      // The names come from a resource's first item, while the amount adds its on-demand and
      // subscription payments. Dividing by 100 turns 1250 into 12.5 for the file.
      const rows = resources.map(({ items: [item], curr }) => [
        item!.resourceId,
        item!.resourceName,
        item!.serviceName,
        item!.regionName,
        (curr.payment.onDemand + curr.payment.subscription) / 100,
      ]);
      const lines = [['Resource', 'Name', 'Service', 'Region', `Payment (${account.data.currency})`], ...rows].map(
        csvLine,
      );
      // The mark tells spreadsheet programs that the text is UTF-8.
      return fileAnswer(`untagged-${tagKey}-${timestamp}.csv`, 'text/csv; charset=utf-8', `\uFEFF${lines.join('')}`);
    },
  ),

  route('POST', '/v1/qan/prov/account/:accountId/raw/file', { upload: true }, async call => {
    const account = await ownAccount(call, call.params.accountId);
    // Only accounts of this type take reports by upload; for the others the request ends before
    // the file is unpacked.
    if (account.data.type !== 'ECloudValley') throw conflict('The bills of this account come from its provider');
    const { name, content } = uploadedFile(call.body as Buffer);
    // The ending is checked in any letter case. An empty file passes uploadedFile, so its length
    // must be tested here.
    if (!/\.(csv|zip)$/i.test(name) || content.length === 0) throw invalid('Choose a report file, as .csv or .zip');
    const { database } = await call.engine.ready();
    // The whole report is read before anything is entered, so an error while reading leaves the
    // stored charges alone. The job starts last, once the charges are in place.
    const charges = await readCostReport(name, content, account.data.credentials?.['awsAccountId'] ?? '');
    await enterCharges(database, account, charges);
    const job = await startJob(database, 'SyncBills', [account.id]);
    return { jobId: job.id, fileName: name, size: content.length };
  }),
];

/**
 * An empty unitId stands for the whole domain, which is what the route without a grant passes.
 */
async function organisationSheet(
  call: Caller & { body: z.infer<typeof organisationFile> },
  domainId: string,
  unitId: string,
) {
  const { month, rulesetId, toCurrency } = call.body;
  // Access is settled here for both routes, before any bill is calculated.
  const scope = await readableScope(call, { domainId, unitId, rulesetId });
  const [bill] = await organisationBills(await call.engine.ready(), scope, {
    granularity: 'monthly',
    timePeriod: { start: month, end: month },
    toCurrency,
  });
  // One row for each group within each account. A group without coverage shows a share of 0.
  const rows = (bill?.billByAccount ?? []).flatMap(account =>
    (account.groups ?? []).map(group => [
      group.unitName ?? '',
      account.accountName,
      account.accountType,
      group.groupKey.desc || group.groupKey.key,
      group.coverage ?? 0,
      ...billCells(group),
    ]),
  );
  return spreadsheet(scope.domain.data.name, month, [
    ['Cost centre', 'Account', 'Provider', 'Group', 'Share', ...billHead(bill?.currency ?? toCurrency)],
    ...rows,
    total(5, bill),
  ]);
}

/** Settings hold tokens, which have no place in a file. */
const withoutTokens = (settings: unknown): unknown =>
  JSON.parse(
    JSON.stringify(settings ?? {}, (name, value: unknown) => (/token|secret|password/i.test(name) ? '******' : value)),
  );

/**
 * The number of blanks is the number of columns before the money, including the one that says
 * "Total". With 3 the row is "Total", two empty cells and four amounts, so the amounts start in
 * the fourth column, under billHead. Callers must change it along with their headings. Without a
 * bill the row is empty.
 */
const total = (blanks: number, bill: Parameters<typeof billCells>[0] | undefined): (Cell | Money)[] =>
  bill ? ['Total', ...Array<string>(blanks - 1).fill(''), ...billCells(bill)] : [];

const spreadsheet = async (name: string, month: string, rows: (Cell | Money)[][]) =>
  fileAnswer(`${name} ${month}.xlsx`, excelType, await workbook(month, rows));

/** The file in a form that holds nothing else. */
function uploadedFile(body: Buffer): { name: string; content: Buffer } {
  // The body is a boundary line, headers, an empty line, the content and a closing boundary. If
  // the empty line is missing, the index is -1; the limit to 0 then leaves the boundary empty, and
  // the check below refuses the body.
  const headEnd = body.indexOf('\r\n\r\n');
  const [boundary = '', ...headers] = body.subarray(0, Math.max(headEnd, 0)).toString().split('\r\n');
  // Only a field called "file" counts, with its filename directly after it. An empty filename is
  // refused too.
  const name = /name="file";\s*filename="([^"]*)"/.exec(headers.join('\n'))?.[1];
  // Searching from the end keeps similar bytes inside the file from cutting it short. A missing
  // closing boundary gives -1, which lies before headEnd and is refused as incomplete.
  const end = body.lastIndexOf(`\r\n${boundary}--`);
  if (!boundary.startsWith('--') || !name || end < headEnd) throw invalid('The file did not arrive whole');
  // The 4 skips the two line breaks after the headers: with headEnd at 120 the content starts at
  // byte 124. It stays a buffer, since decoding a zip as text would damage it.
  return { name, content: body.subarray(headEnd + 4, end) };
}
