/*
 * Turns accounts, organisations, bills and usage into downloads as YAML, Excel or CSV, and takes
 * in cost reports that are uploaded. Each route first settles what the caller may read, and passes
 * the account's narrowing or the organisation's scope on to the code that computes the figures.
 * The Excel routes then share one layout: a head, rows whose last four cells come from billCells,
 * mostly a total, and closing remarks on what the figures lack. File names carry account, filters,
 * month and currency, so that files saved together stay distinct. An upload goes the other way: it
 * is unpacked, read, entered as charges and followed by a job.
 */
import { stringify } from 'yaml';
import { z } from 'zod';
import type { ABill, BillIncludes } from '#common/billRecords.ts';
import { accountNames, distinctNames } from '#common/distinctNames.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import {
  grantOf,
  holdersOf,
  nameAmongOwn,
  ownAccount,
  ownAccounts,
  partsOf,
  readableAccount,
  type Caller,
  type ReadableAccount,
} from '../access.ts';
import { organisationBills } from '../allocation/bills.ts';
import { readableDomain, readableScope, rulesetOf, rulesetsOf } from '../allocation/domains.ts';
import { describeRules, unallocatedCost } from '../allocation/overview.ts';
import { nodeIn, treeOf } from '../allocation/tree.ts';
import { accountBills } from '../bills/accountBills.ts';
import { addMoney, allBills } from '../bills/allBills.ts';
import { bucketsOf } from '../bills/buckets.ts';
import { awsAccountOf, readCostReport } from '../bills/costReport.ts';
import { enterCharges } from '../bills/enteredCharges.ts';
import { unassigned } from '../bills/items.ts';
import { begunWithin, billsByAccount, missingBills } from '../bills/missingBills.ts';
import { chargedResources } from '../bills/resources.ts';
import { readUsage } from '../bills/usage.ts';
import { csvFile } from '../csvFile.ts';
import { startJob } from '../jobs.ts';
import { conflict, fileAnswer, forbidden, invalid, route, type Route } from '../router.ts';
import { scopeName } from '../sendings/anomalyAlerts.ts';
import { unallocatedText } from '../sendings/billMessage.ts';
import { filteredName, tagOf } from '../sendings/filteredName.ts';
import { tellOfCharges } from '../sendings/tellOfCharges.ts';
import { workbook, type Cell, type Money } from '../xlsx.ts';
import { shownAccount } from './accounts.ts';
import { chosenAccounts, shareNarrowing } from './allBills.ts';
import { granularity, includes, text } from './inputs.ts';

const yamlType = 'application/yaml; charset=utf-8';
const excelType = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

/**
 * The order has to match that of billCells, which fills these four columns by position.
 */
const billHead = (currency: string) =>
  ['List price', 'Invoice', 'Coupon', 'Payment'].map(name => `${name} (${currency})`);
/**
 * Just the fields that the cells need, so that groups, accounts and whole bills can all be passed.
 */
type Billed = Pick<ABill, 'price' | 'invoice' | 'coupon' | 'payment' | 'noData'>;
/** A bill that hasn't come yet is no bill of 0. */
const billCells = ({ price, invoice, coupon, payment, noData }: Billed): (Cell | Money)[] =>
  [price, invoice.curr, coupon, payment.curr].map(({ total: money }) => (noData ? '—' : { money }));
/** What only the month before had isn't part of this one's bill. */
const isBilled = ({ price, invoice, coupon, payment, noData }: Billed): boolean =>
  noData ||
  [price, invoice.curr, coupon, payment.curr].some(({ total: money }) => money !== 0) ||
  [invoice.prev, payment.prev].every(({ total: money }) => money === 0);

const organisationFile = z.object({ month: z.string(), rulesetId: text, toCurrency: text });

/** Everything that comes or goes as a file. */
export const files: Route[] = [
  route('GET', '/v1/qan/prov/account/download', {}, async call => {
    // shownAccount masks the credentials, but passes the other settings on as they are. Those in
    // `ext` are masked here in a second step.
    const accounts = (await ownAccounts(call))
      .map(shownAccount)
      .map(account => ({ ...account, ext: withoutTokens(account.ext) }));
    return fileAnswer('cloud-accounts.yaml', yamlType, stringify({ accounts }));
  }),

  route('GET', '/v1/qan/domain/:domainId/download', {}, async call => {
    const { domain, unitId } = await readableDomain(call, call.params.domainId);
    const { database } = call.engine;
    const [tree, rulesets] = await Promise.all([treeOf(database, domain), rulesetsOf(database, domain.id)]);
    // With a unit, the file holds just the branch below it; without one, the whole tree.
    const shown = unitId ? nodeIn(tree, unitId) : tree;
    // A unit that the tree doesn't contain ends in a refusal. Falling back to the whole tree would
    // show more than the caller was given.
    if (!shown) throw forbidden();
    const { children, mounts } = shown;
    // Rulesets are listed by name only; their rules have a download of their own.
    const content = { name: domain.data.name, children, mounts, rulesets: rulesets.map(({ data }) => data.name) };
    return fileAnswer(`${domain.data.name}.yaml`, yamlType, stringify(content));
  }),

  route('GET', '/v1/qan/domain/:domainId/ruleset/:rulesetId/download', {}, async call => {
    const { domain, unitId } = await readableDomain(call, call.params.domainId);
    const { database } = call.engine;
    const ruleset = await rulesetOf(database, domain.id, call.params.rulesetId);
    const content = await describeRules(await call.engine.ready(), domain, ruleset, unitId);
    return fileAnswer(`${ruleset.data.name}.yaml`, yamlType, stringify(content));
  }),

  route('POST', '/v1/qan/domain/:domainId/bill/excel', { body: organisationFile }, call =>
    organisationSheet(call, call.params.domainId, ''),
  ),

  route('POST', '/v1/qan/shared/bill/excel', { body: organisationFile }, async call => {
    // This route takes domain and unit from the grant, not from the request, and so needs an
    // access to look up.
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
      // The narrowing has to be passed along, or someone who reads through a share would get the
      // whole account's bill. Start and end are the same month, so the first bill is the one
      // wanted.
      const [bill] = await accountBills(database, account, today, {
        granularity: 'monthly',
        timePeriod: { start: month, end: month },
        groupBy: name,
        toCurrency: currency,
        narrowing: account.narrowing,
        skipRows: true,
      });
      // A group at 0 now that had an invoice of 40 the month before is dropped, while one at 0 in
      // both months stays. A bill that hasn't come yet lists no groups, and its total line shows
      // dashes.
      const groups = bill?.noData ? [] : (bill?.groups ?? []).filter(isBilled);
      const rows = groups.map(group => [group.groupKey.key, group.groupKey.desc, ...billCells(group)]);
      // Many complete a tag of the provider's by a virtual one of the same name.
      const by = (name.startsWith('vtag::') ? 'virtual tag ' : '') + (tagOf(name) || name);
      const title = `${await nameOf(call, account)}${by === 'total' ? '' : ` by ${by}`}`;
      // The head and the file name need a currency even if the request names none; then it is the
      // account's own.
      const shownIn = currency || account.data.currency;
      return spreadsheet(title, { month, currency: shownIn }, [
        [tagOf(name) || 'Group', 'Description', ...billHead(shownIn)],
        ...rows,
        total(2, bill),
        ...(await remarks(call, month, bill ? [bill] : [])),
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
      // Without a service name the list of filters is empty, and usage of every service is read.
      const includes = { dimensions: serviceName ? [{ key: 'service', values: [serviceName] }] : [] };
      const { database, today } = await call.engine.ready();
      const [bucket] = await readUsage(database, account, today, {
        granularity: 'monthly',
        timePeriod: { start: month, end: month },
        groupBy: 'service',
        toCurrency: currency,
        includes,
        narrowing: account.narrowing,
        skipDetail: true,
      });
      // Others were only used the month before.
      const used = (bucket?.byGroup ?? []).filter(({ orderList }) => orderList?.length);
      const rows = used.map(row => {
        // Only the first unit has a place in the row. A row without usage by unit shows 0 and no
        // unit.
        const [usage] = row.usageByUnit ?? [];
        return [
          row.serviceName ?? '',
          row.chargeItemName ?? '',
          usage?.curr ?? 0,
          usage?.unit ?? '',
          ...billCells(row.bill),
        ];
      });
      // The remarks below work on bills, and usage comes without one. The sum over all groups is
      // therefore shaped into a bill of this account and month.
      const { payment, invoice } = addMoney((bucket?.byGroup ?? []).map(row => row.bill));
      const bill = {
        id: account.id,
        name: account.data.name,
        timestamp: month,
        granularity: 'monthly',
        payment,
        invoice,
      } as const;
      const shownIn = currency || account.data.currency;
      return spreadsheet(`${await nameOf(call, account, includes)} usage`, { month, currency: shownIn }, [
        ['Service', 'Charge item', 'Usage', 'Unit', ...billHead(shownIn)],
        ...rows,
        ...(await remarks(call, month, rows.length > 0 ? [bill] : [])),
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
      const names = distinctNames(bill?.vIzoze ?? []);
      const rows = (bill?.vIzoze ?? []).flatMap(account => {
        // The bill is asked for exactly these accounts, which is why the lookup counts on a match.
        const { narrowing } = accounts.find(({ id }) => id === account.id)!;
        // An account may be shared in several parts. Each is named by its filters, equal names are
        // merged, and the rest are joined into one cell.
        const parts = partsOf(narrowing).map(part => filteredName(names.get(account.id)!, part));
        const named = [[...new Set(parts)].join('; '), account.type];
        // An account whose bill is missing keeps one line with dashes. Without it, the account
        // would vanish from the table as if it had cost nothing.
        if (account.noData) return [[...named, '', ...billCells(account)]];
        return (account.groups ?? [])
          .filter(isBilled)
          .map(group => [...named, groupKeyLabel(group.groupKey), ...billCells(group)]);
      });
      // The 3 counts the columns before the money: account, provider and service. It has to change
      // along with the head.
      return spreadsheet(await scopeOf(call), { month, currency }, [
        ['Account', 'Provider', 'Service', ...billHead(currency)],
        ...rows,
        total(3, bill),
        ...(await remarks(call, month, bill?.vIzoze ?? [])),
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
      // Turns the timestamp into the first and last day of its bucket, since the resources are
      // read by days.
      const buckets = bucketsOf(query.granularity, { start: timestamp, end: timestamp });
      const { database, today } = await call.engine.ready();
      // Untagged means that the tag's value is the one for unassigned: for the key `team` the
      // added filter is on `tag::team`. It joins the request's own dimensions and doesn't replace
      // them.
      const resources = await chargedResources(database, account, today, {
        timePeriod: { start: buckets.firstDay(timestamp), end: buckets.lastDay(timestamp) },
        comparison: undefined,
        toCurrency: '',
        // The filters may name another tag.
        includes: {
          ...query.includes,
          dimensions: [...query.includes.dimensions, { key: `tag::${tagKey}`, values: [unassigned] }],
        },
        narrowing: account.narrowing,
      });
      // The money is held in hundredths: 1234 on demand and 66 by subscription give 13. A resource
      // with several items is described by the first.
      const rows = resources.map(({ items: [item], curr }) => [
        item!.resourceId,
        item!.resourceName,
        item!.serviceName,
        item!.regionName,
        // Credits may have paid for it.
        ...[curr.invoice, curr.payment].map(({ onDemand, subscription }) => (onDemand + subscription) / 100),
      ]);
      const amounts = ['Invoice', 'Payment'].map(name => `${name} (${account.data.currency})`);
      const head = ['Resource', 'Name', 'Service', 'Region', ...amounts];
      const title = `${await nameOf(call, account, query.includes)} untagged ${tagKey} ${timestamp}`;
      // Its lines are for programs, so that only the name can say what a running month still lacks.
      const isRunning = timestamp !== today && today.startsWith(timestamp);
      // A file for the running month ends in `as of` and the current day. One for the current day
      // alone doesn't, as its timestamp already says so.
      return fileAnswer(
        `${title}${isRunning ? ` as of ${today}` : ''}.csv`,
        'text/csv; charset=utf-8',
        csvFile([head, ...rows]),
      );
    },
  ),

  route('POST', '/v1/qan/prov/account/:accountId/raw/file', { upload: true }, async call => {
    // Entering charges takes an account of the caller's own; being able to read it through a share
    // isn't enough.
    const account = await ownAccount(call, call.params.accountId);
    if (account.data.type !== 'ECloudValley') throw conflict('The bills of this account come from its provider');
    const { name, content } = uploadedFile(call.body as Buffer);
    if (!/\.(csv|zip)$/i.test(name) || content.length === 0) throw invalid('Choose a report file, as .csv or .zip');
    const source = await call.engine.ready();
    // The report is read in full before anything is entered, so that one that can't be read leaves
    // the charges as they were.
    const { charges, otherAccounts } = await readCostReport(name, content, account.data);
    await enterCharges(source, account, charges);
    tellOfCharges(call.engine);
    // Starts only once the charges are entered, and its id is returned with the answer.
    const job = await startJob(source.database, 'SyncBills', [account.id]);
    // Some are accounts of their own here, to which the report is given, too.
    const connected = new Set((await ownAccounts(call)).map(({ data }) => awsAccountOf(data)));
    // If the report also covers accounts A and B, and only A is connected here, the answer names B
    // as left out.
    const leftOut = otherAccounts.filter(id => !connected.has(id));
    return { jobId: job.id, fileName: name, size: content.length, leftOut };
  }),
];

/** Somebody saves several of them for one month: neither may take the other's place. */
async function scopeOf({ body, engine, user }: Caller & { body: z.infer<typeof shareNarrowing> }): Promise<string> {
  // The team's choice is looked at first: with both set, the file is named after the team. A team
  // that isn't found, or has no name, becomes `my team`.
  const { userShareOnly, teamShareOnly } = body;
  if (!teamShareOnly?.enabled) return userShareOnly ? 'Accounts shared with me' : 'All accounts';
  const { teams } = await holdersOf(engine.database, user);
  const team = teams.find(({ id }) => id === teamShareOnly.teamId);
  return `Accounts shared with ${team?.data.teamName || 'my team'}`;
}

/**
 * Builds the workbook for both organisation routes, which differ only in where domain and unit
 * come from. It has one row for each group of each account, with the cost centre and the share
 * that falls to it.
 */
async function organisationSheet(
  call: Caller & { body: z.infer<typeof organisationFile> },
  domainId: string,
  unitId: string,
) {
  const { month, rulesetId, toCurrency } = call.body;
  const scope = await readableScope(call, { domainId, unitId, rulesetId });
  const [source, timePeriod] = [await call.engine.ready(), { start: month, end: month }];
  const [bill] = await organisationBills(source, scope, { granularity: 'monthly', timePeriod, toCurrency });
  // The bill's own currency goes first. The requested one only steps in when there is no bill.
  const currency = bill?.currency ?? toCurrency;
  // Needs the currency settled above, so that the unallocated amount is in the same one as the
  // table.
  const unallocated = await unallocatedCost(source, scope, timePeriod, currency);
  const accounts = bill?.billByAccount ?? [];
  const names = accountNames(accounts);
  const parts = bill?.partAccounts ?? [];
  // Groups don't say themselves whether the bill is missing, so each takes noData from its account
  // before the filter. Otherwise a group with costs only in the month before would be dropped, and
  // others would show 0 instead of a dash.
  const rows = accounts.flatMap(account =>
    (account.groups ?? [])
      .map(group => ({ ...group, noData: account.noData }))
      .filter(isBilled)
      .map(group => [
        group.unitName ?? '',
        names.get(account.accountId)!,
        account.accountType,
        groupKeyLabel(group.groupKey),
        group.coverage ?? 0,
        ...billCells(group),
      ]),
  );
  // The total spans the five columns before the money. Below it come the remarks, among them the
  // unallocated costs and the withdrawn accounts, and a last line if accounts are shared only in
  // part.
  return spreadsheet(scopeName(scope, bill), { month, currency }, [
    ['Cost centre', 'Account', 'Provider', 'Group', 'Share', ...billHead(currency)],
    ...rows,
    total(5, bill),
    ...(await remarks(call, month, billsByAccount(bill ? [bill] : []), [
      ...unallocatedText({ unallocated, currency }, 'en'),
      ...(bill?.withdrawnAccounts ?? []),
    ])),
    ...(parts.length > 0 ? [[`Only a part of the costs is shared: ${parts.join(', ')}`]] : []),
  ]);
}

/** Outside the program nothing else tells which account a file is of, and of what part of it. */
async function nameOf(call: Caller, account: ReadableAccount, filters?: BillIncludes): Promise<string> {
  const name = await nameAmongOwn(call, account);
  const whole = filteredName(name, account.narrowing, filters);
  // Systems refuse long names of files.
  const longest = name.length + 60;
  // The limit grows with the account's name: for a name of 10 characters, up to 70 pass whole, and
  // anything longer is cut to 70 with a mark at the end.
  return whole.length > longest ? `${whole.slice(0, longest)}…` : whole;
}

/** Settings hold tokens, which have no place in a file, and addresses with passwords in them. */
const withoutTokens = (settings: unknown): unknown =>
  JSON.parse(
    JSON.stringify(settings ?? {}, (name, value: unknown) => {
      // Goes by the name at any depth and replaces whatever stands there, even an empty value or a
      // whole object. Masked credentials differ in that: there, an empty value stays empty.
      if (/token|secret|password/i.test(name)) return '******';
      // In an address only the part between the user's colon and the @ is starred out. Scheme,
      // user and host stay readable.
      return typeof value === 'string' ? value.replace(/(:\/\/[^\s/:@]*:)[^\s/]+@/, '$1******@') : value;
    }),
  );

/**
 * `blanks` counts the columns before the money, including the one that says Total: 3 gives Total
 * and two empty cells. Without a bill the line is empty.
 */
const total = (blanks: number, bill: Billed | undefined): (Cell | Money)[] =>
  bill ? ['Total', ...Array<string>(blanks - 1).fill(''), ...billCells(bill)] : [];

/** Last lines for what the total lacks, the rest of a running month and the bills of accounts, and for what was entered. */
async function remarks(
  { engine }: Caller,
  month: string,
  bills: Parameters<typeof missingBills>[2],
  withdrawn: readonly string[] = [],
): Promise<string[][]> {
  const source = await engine.ready();
  const period = { start: month, end: month };
  // Withdrawn entries come as finished texts from the caller and join the missing bills in one
  // line.
  const missing = [...(await missingBills(source, period, bills)), ...withdrawn];
  const begun = await begunWithin(source, period, bills);
  const names = distinctNames(bills);
  // Names are collected in a set, so that an account with several bills is mentioned once.
  const entered = new Set(bills.flatMap(({ id, payment }) => (payment.curr.overridden ? names.get(id)! : [])));
  return [
    // Who gets the file later would take it for the whole month.
    ...(source.today.startsWith(month) ? [[`As of ${source.today}, before the month was over`]] : []),
    ...(missing.length > 0 ? [[`Not included: ${missing.join(', ')}`]] : []),
    ...(begun.length > 0 ? [[`First bill: ${begun.join(', ')}`]] : []),
    // What that changes would be taken for a provider's credit, or for a charge on top.
    ...(entered.size > 0
      ? [[`Payment entered by hand, with the difference as coupon: ${[...entered].join(', ')}`]]
      : []),
  ];
}

/** Some save a month in the currencies of several countries, or by several groupings: none may take another's place. */
const spreadsheet = (
  name: string,
  { month, currency }: { month: string; currency: string },
  rows: (Cell | Money)[][],
) => fileAnswer(`${name} ${month} ${currency}.xlsx`, excelType, workbook(month, rows));

/** The file in a form that holds nothing else. */
function uploadedFile(body: Buffer): { name: string; content: Buffer } {
  // The first blank line ends the head of the form. Without one the index is -1, the head is read
  // as empty, and the check on the boundary below refuses the upload.
  const headEnd = body.indexOf('\r\n\r\n');
  const [boundary = '', ...headers] = body.subarray(0, Math.max(headEnd, 0)).toString().split('\r\n');
  const name = /name="file";\s*filename="([^"]*)"/.exec(headers.join('\n'))?.[1];
  // Looks from the end, so that similar bytes inside the file don't cut it short. The line break
  // before the closing boundary belongs to the form and not to the file.
  const end = body.lastIndexOf(`\r\n${boundary}--`);
  if (!boundary.startsWith('--') || !name || end < headEnd) throw invalid('The file did not arrive whole');
  // The 4 skips the two line breaks after the head. An empty file gets this far with no content
  // and is refused by the route.
  return { name, content: body.subarray(headEnd + 4, end) };
}
