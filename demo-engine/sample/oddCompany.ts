// A company beside the sample company whose bills hold what no rule thinks of: names with the signs that addresses and
// keys are written with, refunds above the costs, months without a bill, and a year's costs on one day.
import { readEntry } from '../allocation/book.ts';
import { rowsOf } from '../allocation/editedRows.ts';
import { bindAccount, general, setApart, setShares } from '../allocation/rules.ts';
import { itemsOf } from '../bills/items.ts';
import type { Queries } from '../database.ts';
import { addMonths, lastDayOf } from '../days.ts';
import { type AccountRecord, addRecord, findRecord } from '../records.ts';
import { always, unitIdOf, writeIntoBills } from '../virtualTags/groups.ts';
import { addItems, startPosting } from './charges.ts';
import type { BilledItem } from './items.ts';

/** Some mean something else where the product itself writes them. */
const names = [
  'a/b ~ c|d',
  '50%2F50 %',
  'One, two::three',
  `"Quoted" & 'more' <b>`,
  'Other',
  'Others',
  'Unassigned',
  'Total',
  '🧾 קבלות',
  `Long ${'names need much room '.repeat(6).trim()}`,
];

const domainId = 'org-odd';
const rulesetId = `rules-${domainId}`;
const keyId = 'odd-tag';

type Charge = Partial<BilledItem> & { name: string; cents: number };

interface OddAccount {
  id: string;
  data: Partial<AccountRecord>;
  charges: Charge[];
}

/** What belongs to no region, resource or project. */
const nowhere = {
  region_code: '',
  region_name: '',
  resource_id: '',
  resource_name: '',
  resource_type_code: '',
  resource_type_name: '',
  sub_account: '',
  project: '',
  tags: {},
};

function accountsOn(today: string): OddAccount[] {
  const month = today.slice(0, 7);
  const last = addMonths(month, -1);
  return [
    {
      id: 'odd-names',
      data: { name: 'Names / signs ~ 100 %' },
      charges: [
        ...names.map((name, index) => ({ name, cents: 1000 + 700 * index })),
        { ...nowhere, name: 'Support', cents: 5000 },
        { ...nowhere, name: 'Tax', cents: 2100 },
        // More is given back than was paid: for a service, in a region and on a day.
        { name: 'Refunded', cents: 900, region_code: 'returns' },
        { name: 'Refunded', cents: -50_000, region_code: 'returns', cadence: 'month', bill_day: 3 },
        { name: 'Refunded', cents: -400_000, cadence: 'once', first_day: `${last}-17` },
      ],
    },
    {
      id: 'odd-begun',
      // A yen is less than a cent.
      data: { name: 'Same name', currency: 'JPY' },
      charges: [
        { name: 'Servers', cents: 1_234_500, first_day: `${last}-19` },
        { name: 'Storage', cents: 100, first_day: `${last}-19` },
      ],
    },
    {
      id: 'odd-ended',
      data: { name: 'Same name', currency: 'CNY' },
      // There was no bill in the month before its last one.
      charges: [
        { name: 'Servers', cents: 70_000, last_day: lastDayOf(addMonths(last, -2)) },
        { name: 'Servers', cents: 70_000, first_day: `${last}-01`, last_day: `${last}-12` },
      ],
    },
    {
      id: 'odd-day',
      data: { name: 'All on one day' },
      // A billion, so long ago that beside it the others still show in this quarter.
      charges: Array.from({ length: 60 }, (_, index) => ({
        name: `Reservation ${index % 3}`,
        cents: 2_000_000_000,
        cadence: 'once',
        first_day: lastDayOf(addMonths(month, -4)),
      })),
    },
  ];
}

export async function addOddCompany(queries: Queries, today: string, since: string): Promise<void> {
  const accounts = accountsOn(today);
  for (const account of accounts) await addAccount(queries, account, today, since);
  await addTag(queries);
  await addCentres(queries);
  // The last one is entered by hand, month by month.
  await divideCosts(queries, today, [...accounts.map(({ id }) => id), 'acc-manual-colo']);
}

async function addAccount(queries: Queries, { id, data, charges }: OddAccount, today: string, since: string) {
  const like = (await findRecord(queries, 'account', 'acc-aws-shop'))!;
  const { number } = await addRecord(queries, 'account', { ...like.data, ext: {}, ...data }, { id });
  const items = charges.map(({ name, ...charge }, index): BilledItem => {
    const region = names[index % 5]!;
    return {
      service_code: name,
      service_name: name,
      region_code: region,
      region_name: region,
      resource_id: `${name}/${index}`,
      resource_name: name,
      resource_type_code: 'thing',
      resource_type_name: 'Thing',
      mrn: `mrn:${id}:${index}:${name}`,
      object_kind: 'resource',
      charge_code: name,
      charge_name: name,
      unit: 'Hrs',
      order_type: charge.cents < 0 ? 'Refund' : 'Usage',
      subscription: false,
      sub_account: names[index % 3]!,
      project: name,
      tags: { 'cost/kind ~ %2F': name },
      leads: true,
      cadence: 'day',
      bill_day: 0,
      first_day: since,
      last_day: '2999-12-31',
      seed: index,
      quantity: 1,
      growth: 0,
      noise: 0,
      discount: 0,
      coupon: 0,
      ...charge,
    };
  });
  await addItems(queries, number, items);
  await startPosting(queries, number, since, today);
}

async function addTag(queries: Queries): Promise<void> {
  const values = names.map((value, index) => ({ id: `odd-value-${index}`, value, desc: '' }));
  await addRecord(queries, 'vtag', { key: 'Kind / sort ~ 50 %, "a|b"', values }, { id: keyId });
  const account = (await findRecord(queries, 'account', 'odd-names'))!;
  const items = await itemsOf(queries, [account.number]);
  const unitOf = unitIdOf(account, true);
  for (const { id, value } of values) {
    await addRecord(queries, 'vtagGroup', {
      keyId,
      valId: id,
      name: value,
      accountId: account.id,
      accountName: account.data.name,
      accountType: account.data.type,
      mrns: items.filter(({ serviceName }) => serviceName === value).map(unitOf),
      byDimList: true,
      includes: { dimensions: [] },
      saved: false,
      error: '',
      stoppedAfter: null,
    });
  }
  await writeIntoBills(queries, account, keyId, always);
}

const centreId = (index: number) => `odd-centre-${index}`;
const centres = [...names.map(name => name.replaceAll('/', '-')), 'Twins', 'Total', 'Twins'];

/** One below the other by threes, and one that is called like another of a different branch. */
async function addCentres(queries: Queries): Promise<void> {
  await addRecord(queries, 'domain', { name: 'Odd / company ~ 100 %', desc: '' }, { id: domainId });
  await addRecord(queries, 'ruleset', { domainId, name: 'By sign' }, { id: rulesetId });
  for (const [index, name] of centres.entries()) {
    const parentId = index % 3 === 0 ? '' : centreId(index - 1);
    await addRecord(queries, 'unit', { domainId, parentId, name, desc: '' }, { id: centreId(index) });
  }
  await addRecord(queries, 'mount', {
    domainId,
    parentId: centreId(1),
    domainIdRemote: 'org-platforms',
    unitIdRemote: 'unit-platform',
    rulesetIdRemote: 'rules-org-platforms',
    nameOverride: 'Other',
  });
}

/** A cost centre and the one below it share each row, which some don't cover; in the last month others did. */
async function divideCosts(queries: Queries, today: string, accountIds: readonly string[]): Promise<void> {
  const last = addMonths(today.slice(0, 7), -1);
  const accounts = accountIds.map(accountId => ({ accountId, rbacAccessId: '' }));
  for (const account of accounts) await bindAccount(queries, rulesetId, account);
  for (const [month, step] of [
    [general, 1],
    [last, 3],
  ] as const) {
    if (month) await setApart(queries, rulesetId, month);
    for (const account of accounts) {
      const rows = rowsOf(await readEntry({ database: queries, today }, { rulesetId, month, account }));
      for (const [index, { id }] of rows.entries()) {
        const first = (index * step) % centres.length;
        await setShares(
          queries,
          { rulesetId, month, account },
          [id],
          [
            { unitId: centreId(first), coverage: 0.333 },
            { unitId: centreId((first + 1) % centres.length), coverage: index % 4 ? 0.667 : 0.3 },
          ],
        );
      }
    }
  }
}
