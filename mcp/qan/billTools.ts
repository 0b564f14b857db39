import { createHash } from 'node:crypto';
import { z } from 'zod';
import type { ABill, BillGroup, GroupKey, List, PBill, UBill } from '#common/billRecords.ts';
import { today } from '#common/period.ts';
import { amountsOf, entriesEach, largest } from './amounts.ts';
import {
  accessId,
  accountId,
  anyId,
  currency,
  dataTool,
  filters,
  frame,
  granularity,
  period,
  reportingCurrency,
  tagFilter,
  top,
} from './dataTool.ts';
import type { EngineClient } from './engineClient.ts';
import { defaultRuleset } from './scopeTools.ts';

type Bills<Bill> = { dataPlane?: { bills?: List<Bill> } | null };

const billsInput = z.object({
  type: z.enum(['all', 'account', 'domain', 'unit']).describe('Whose bill: all accounts together, or one of a kind'),
  id: anyId.optional().describe('Id of the account, the organisation or the cost centre; not for "all"'),
  domainId: anyId.optional().describe('For "unit": the organisation of the cost centre'),
  ...period,
  granularity,
  groupBy: z
    .string()
    .optional()
    .describe(
      'For "all" and "account": a dimension such as service (the default) or region, "tag::KEY" for a cloud tag, "vtag::KEY" for a virtual tag, or "total". Organisations and cost centres are always shown by account and by cost centre.',
    ),
  filters,
  tag: tagFilter,
  currency,
  top,
  accessId,
});
type BillsInput = z.infer<typeof billsInput>;

const nameOf = ({ key, desc }: GroupKey) => ({ key, ...(desc && desc !== key ? { name: desc } : {}) });
const byGroup = (groups: List<BillGroup> | undefined, count: number) =>
  largest(groups ?? [], count, ({ groupKey }) => nameOf(groupKey));

/** What every bill says first. The running period is marked: half a month is no fall in costs. */
function headOf(bill: ABill | PBill | UBill) {
  return {
    period: bill.timestamp,
    currency: bill.currency,
    ...(bill.noData ? { noData: true } : {}),
    ...(today().startsWith(bill.timestamp) ? { partial: true } : {}),
    ...amountsOf(bill),
  };
}

/** The groups of several accounts under their common names. */
function together(accounts: readonly ABill[]): BillGroup[] {
  const groups = accounts.flatMap(bill => bill.groups ?? []);
  return [...Map.groupBy(groups, ({ groupKey }) => groupKey.desc || groupKey.key)].map(([name, same]) => {
    const add = (pick: (group: BillGroup) => { total: number } | undefined) => ({
      total: same.reduce((sum, group) => sum + Number(pick(group)?.total ?? 0), 0),
      onDemand: 0,
      subscription: 0,
      overridden: false,
    });
    const span = (kind: 'payment' | 'invoice') => ({
      curr: add(group => group[kind]?.curr),
      prev: add(group => group[kind]?.prev),
      est: add(group => group[kind]?.est),
    });
    return {
      ...same[0]!,
      groupKey: { key: name, desc: '' },
      payment: span('payment'),
      invoice: span('invoice'),
      price: add(group => group.price),
      coupon: add(group => group.coupon),
    };
  });
}

const readers: Record<BillsInput['type'], (engine: EngineClient, input: BillsInput) => Promise<object[]>> = {
  async all(engine, { start, end, granularity, groupBy = 'service', currency: toCurrency, top }) {
    const { dataPlane } = await engine.query<Bills<PBill>>('prov/bills', {
      ...frame(start, end, granularity),
      groupBy,
      toCurrency: reportingCurrency(toCurrency),
      userShareOnly: false,
      teamShareOnly: { enabled: false, teamId: '' },
    });
    const bills = dataPlane?.bills ?? [];
    const count = entriesEach(top, bills.length * 2);
    return bills.map(bill => {
      const accounts = bill.vIzoze ?? [];
      const groups = groupBy === 'total' ? undefined : byGroup(together(accounts), count);
      return {
        ...headOf(bill),
        accounts: largest(accounts, count, ({ id, name, type }) => ({ id, name, provider: type })),
        groups,
      };
    });
  },

  async account(engine, { id, start, end, granularity, groupBy = 'service', accessId: grant, ...rest }) {
    const { dataPlane } = await engine.query<Bills<ABill>>(
      `prov/account/${id}/bills`,
      {
        ...frame(start, end, granularity),
        groupBy,
        includes: { dimensions: rest.filters, tag: rest.tag ?? null },
        toCurrency: rest.currency,
        skipRows: true,
      },
      grant,
    );
    const bills = dataPlane?.bills ?? [];
    const count = entriesEach(rest.top, bills.length);
    return bills.map(bill => ({
      ...headOf(bill),
      groups: groupBy === 'total' ? undefined : byGroup(bill.groups, count),
    }));
  },

  domain: (engine, input) => allocated(engine, `domain/${input.id}`, input.id!, input),

  async unit(engine, input) {
    if (!input.domainId) throw new Error('A cost centre needs the domainId of its organisation');
    return allocated(engine, `domain/${input.domainId}/unit/${input.id}`, input.domainId, input);
  },
};

async function allocated(engine: EngineClient, path: string, domainId: string, input: BillsInput) {
  const { start, end, granularity, currency: toCurrency, top, accessId: grant } = input;
  const rulesetId = await defaultRuleset(engine, domainId, grant);
  const query = { ...frame(start, end, granularity), rulesetId, toCurrency: reportingCurrency(toCurrency) };
  const { dataPlane } = await engine.query<Bills<UBill>>(`${path}/bills`, query, grant);
  const bills = dataPlane?.bills ?? [];
  const count = entriesEach(top, bills.length * 2);
  return bills.map(bill => ({
    ...headOf(bill),
    accounts: largest(bill.billByAccount ?? [], count, account => ({
      id: account.accountId,
      name: account.accountName,
      provider: account.accountType,
    })),
    units: largest(bill.children ?? [], count, ({ id, fullName }) => ({ id, path: fullName })),
  }));
}

/** What would be left out of the answer must not be left out in silence: the model takes it for what it asked. */
function refuseUnanswerable({ type, id, groupBy, filters: kept, tag, accessId: grant }: BillsInput): void {
  const isAllocated = type === 'domain' || type === 'unit';
  if (type !== 'all' && !id) throw new Error(`Type "${type}" needs an id`);
  if (type === 'all' && (id || grant))
    throw new Error('Type "all" takes no id and no accessId: name the type of the id');
  if (type !== 'account' && (kept.length > 0 || tag)) {
    throw new Error(`Type "${type}" can't be filtered: ask for each account with type "account"`);
  }
  if (isAllocated && groupBy) {
    throw new Error(`Type "${type}" is always shown by account and by cost centre: leave out groupBy`);
  }
}

const XLSX = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

export const billTools = [
  dataTool(
    'qan_bills',
    'Reads bills: one entry for each month or day, with its largest groups. Begin with months of all accounts, then narrow.',
    billsInput,
    async (engine, input) => {
      refuseUnanswerable(input);
      return { bills: await readers[input.type](engine, input) };
    },
  ),

  dataTool(
    'qan_bill_dims',
    "Lists the dimensions of an account's bills with their values: what groupBy and filters take.",
    z.object({
      accountId,
      start: period.start.optional(),
      end: period.end.optional(),
      dimension: z.string().optional().describe('Only this dimension, such as service; "tag" for the cloud tags'),
      accessId,
    }),
    async (engine, { accountId: id, start = '', end = '', dimension, accessId: grant }) => {
      type Dimensions = {
        groupDimList?: List<{
          groupBy: string;
          groups?: List<GroupKey>;
          tags?: List<{ key: string; values?: List<string> }>;
        }>;
      };
      const body = { timePeriod: { start, end }, includes: { dimensions: [] } };
      const { groupDimList } = await engine.query<Dimensions>(`prov/account/${id}/bill/dims`, body, grant);
      const dimensions = (groupDimList ?? []).filter(({ groupBy }) =>
        dimension ? groupBy === dimension : groupBy !== 'total',
      );
      return {
        dimensions: dimensions.map(({ groupBy, groups, tags }) => ({
          dimension: groupBy,
          ...(tags ? { tags } : { values: (groups ?? []).map(nameOf) }),
        })),
      };
    },
  ),

  dataTool(
    'qan_bill_tag_keys',
    'Lists the keys of the cloud tags on which an account has costs.',
    z.object({ accountId, start: period.start.optional(), end: period.end.optional(), accessId }),
    async (engine, { accountId: id, start = '', end = '', accessId: grant }) => {
      const months = new URLSearchParams({ startMonth: start.slice(0, 7), endMonth: end.slice(0, 7) });
      const path = `prov/account/${id}/bill/tag/keys?${months.toString()}`;
      return { keys: (await engine.read<{ keys?: List<string> }>(path, grant)).keys ?? [] };
    },
  ),

  dataTool(
    'qan_bill_file',
    'Makes the spreadsheet of a month of all accounts. Only when the user asks for a file.',
    z.object({ month: z.string().regex(/^\d{4}-\d\d$/), currency }),
    async (engine, { month, currency: toCurrency }) => {
      const file = await engine.file('prov/bill/excel', { month, toCurrency: reportingCurrency(toCurrency) });
      const uri = `qan://download/${createHash('sha256').update(file).digest('hex')}.xlsx`;
      return [
        { type: 'text', text: `The bill of all accounts in ${month}.` },
        { type: 'resource', resource: { uri, mimeType: XLSX, blob: file.toString('base64') } },
      ];
    },
  ),
];
