/*
 * Answers a model's questions about cloud bills by turning each call into engine queries and
 * shaping what comes back into short answers. Each tool pairs an input schema with a handler that
 * gets the engine client and the parsed input, and no state is kept between calls. A question
 * about bills is first checked for combinations that can't be answered, then split into frames,
 * which decide both what is read and which columns the table has. Dimensions are read separately,
 * so that a model can learn which values groupBy and filters take before it asks.
 */
import { createHash } from 'node:crypto';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { z } from 'zod';
import type { GroupKey, List } from '#common/billRecords.ts';
import { modelInput } from '#common/modelInput.ts';
import {
  accessId,
  accountId,
  amount,
  anyId,
  currency,
  dataTool,
  factOf,
  filters,
  framesOf,
  granularity,
  isEstimated,
  month,
  nothingFound,
  period,
  periodsOf,
  reportingCurrency,
  tagFilter,
  top,
} from './dataTool.ts';
import type { EngineClient } from './engineClient.ts';
import { readBills } from './readBills.ts';
import { tableOf } from './table.ts';

/**
 * The schema checks each field alone. Which of them go together depends on type, and
 * refuseUnanswerable decides that once the input is parsed.
 */
const billsInput = modelInput({
  type: z
    .enum(['all', 'account', 'domain', 'unit'])
    .describe('Whose bill: all own accounts together, or that of one account, organisation or cost centre'),
  id: anyId.optional().describe('Id of the account, organisation or cost centre; not for "all"'),
  domainId: anyId.optional().describe('For "unit": the organisation of the cost centre'),
  ...period,
  granularity,
  groupBy: z
    .string()
    .optional()
    .describe(
      'For "all" and "account": a dimension such as service (the default) or region, "tag::KEY" for a cloud tag, "vtag::KEY" for a virtual one (qan_bill_dims lists them)',
    ),
  filters,
  tag: tagFilter,
  amount,
  currency,
  top,
  accessId,
});
type BillsInput = z.infer<typeof billsInput>;

/** What would be left out of the answer must not be left out in silence: the model takes it for what it asked. */
function refuseUnanswerable({ type, id, domainId, groupBy, filters: kept, tag, accessId: grant }: BillsInput): void {
  const isAllocated = type === 'domain' || type === 'unit';
  // The order matters, since only the first problem that holds is told: a "unit" with neither id
  // nor domainId hears about the id first. An empty id counts as none.
  const problems: [isSo: unknown, text: string][] = [
    [type !== 'all' && !id, `Type "${type}" needs an id`],
    [type === 'unit' && !domainId, 'Type "unit" needs the domainId of its organisation'],
    [type === 'all' && (id || grant), 'Type "all" takes no id and no accessId: name the type of the id'],
    [type !== 'account' && (kept.length > 0 || tag), `Type "${type}" can't be filtered: ask for each account`],
    [isAllocated && groupBy, `Type "${type}" is divided by its own rules: leave out groupBy`],
  ];
  const problem = problems.find(([isSo]) => isSo);
  if (problem) throw new Error(problem[1]);
}

/** A large account has thousands of projects and tag values, which would leave a model no room to think. */
const MOST_VALUES = 1000;
const MOST_VALUES_BESIDE_OTHERS = 50;

/**
 * An entry has either groups or tags. The handler looks at tags first, and even an empty list of
 * them counts as tags.
 */
interface Dimension {
  groupBy: string;
  groups?: List<GroupKey>;
  tags?: List<{ key: string; values?: List<string> }>;
}

/** By what an account's bills can be divided, with the values that have costs in a period. */
async function readDimensions(engine: EngineClient, id: string, timePeriod: object, grant?: string) {
  type VirtualTags = { list?: List<{ key: string; values?: List<{ value: string }> }> };
  // Both reads run at once, and if either fails, so does the call. With a grant the second is an
  // empty object, so list is undefined and no virtual tags are added.
  const [{ groupDimList }, { list }] = await Promise.all([
    engine.query<{ groupDimList?: List<Dimension> }>(
      `prov/account/${id}/bill/dims`,
      { timePeriod, includes: { dimensions: [] } },
      grant,
    ),
    // Whoever shares an account has tags of their own.
    grant ? ({} as VirtualTags) : engine.read<VirtualTags>('vt'),
  ]);
  const tags = (list ?? []).map(({ key, values }) => ({ key, values: (values ?? []).map(({ value }) => value) }));
  // The engine's own "vtag" entry gives way to the one built from the tags read above; keeping
  // both would list it twice. With a grant it is therefore absent altogether.
  const dimensions = (groupDimList ?? []).filter(({ groupBy }) => groupBy !== 'total' && groupBy !== 'vtag');
  return tags.length > 0 ? [...dimensions, { groupBy: 'vtag', tags }] : dimensions;
}

const XLSX = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';
const somePeriod = { start: period.start.optional(), end: period.end.optional() };

export const billTools = [
  dataTool(
    'qan_bills',
    'Reads bills as a table: what was to pay in each month or day, in all and by account, cost centre and service, or another dimension. Begin with months of all accounts, then narrow.',
    billsInput,
    async (engine, input) => {
      refuseUnanswerable(input);
      const frames = framesOf(input.start, input.end, input.granularity);
      // The default comes after the check: set earlier, it would count as a groupBy and have every
      // "domain" and "unit" question refused.
      const bills = await readBills(engine, frames, { ...input, groupBy: input.groupBy ?? 'service' });
      const table = tableOf(periodsOf(frames), isEstimated(input.amount));
      // The first bill's kinds stand for those of all bills, so each bill must have the same
      // lists. Without bills there are no kinds, and the answer has no lists.
      const kinds = Object.keys(bills[0]?.parts ?? {});
      const groups = bills.flatMap(({ parts }) => parts['groups'] ?? []).map(([name]) => name);
      return {
        ...nothingFound(input, groups),
        currency: bills[0]?.currency,
        columns: table.columns,
        [input.amount]: table.row(bills.map(({ timestamp, money }) => factOf('', timestamp, money, input.amount))),
        ...Object.fromEntries(
          kinds.map(kind => {
            // One fact for each name and period: three services in each of two months give six
            // facts, which the table gathers into rows.
            const facts = bills.flatMap(({ timestamp, parts }) =>
              parts[kind]!.map(([name, money]) => factOf(name, timestamp, money, input.amount)),
            );
            return [kind, table.rows(facts, input.top)];
          }),
        ),
      };
    },
  ),

  dataTool(
    'qan_bill_dims',
    "Lists the dimensions of an account's bills with their values: what groupBy and filters take. Where there are more values, ask for the one dimension.",
    modelInput({
      accountId,
      ...somePeriod,
      dimension: z
        .string()
        .optional()
        .describe('Only this dimension, such as service; "tag" for the cloud tags, "vtag" for the virtual ones'),
      accessId,
    }),
    async (engine, { accountId: id, start = '', end = '', dimension, accessId: grant }) => {
      const known = await readDimensions(engine, id, { start, end }, grant);
      const wanted = known.filter(({ groupBy }) => !dimension || groupBy === dimension);
      if (dimension && wanted.length === 0) {
        // Naming the known dimensions lets the model correct itself without another call.
        throw new Error(`Nothing under "${dimension}". There are: ${known.map(({ groupBy }) => groupBy).join(', ')}`);
      }
      const most = dimension ? MOST_VALUES : MOST_VALUES_BESIDE_OTHERS;
      // Of 130 values, a call without a dimension shows 50 and says 80 more, while one that names
      // the dimension shows them all. Exactly 50 values get no "more".
      const valuesOf = <Value>(values: readonly Value[]) => ({
        values: values.slice(0, most),
        ...(values.length > most && { more: values.length - most }),
      });
      // For tags the limit holds for each key's values, not for the keys or for all values
      // together. A description is passed on only where it differs from the key.
      return {
        dimensions: wanted.map(({ groupBy, groups, tags }) => ({
          dimension: groupBy,
          ...(tags
            ? { tags: tags.map(({ key, values }) => ({ key, ...valuesOf(values ?? []) })) }
            : valuesOf((groups ?? []).map(({ key, desc }) => ({ key, ...(desc && desc !== key && { name: desc }) })))),
        })),
      };
    },
  ),

  dataTool(
    'qan_bill_tag_keys',
    'Lists the keys of the cloud tags on which an account has costs.',
    modelInput({ accountId, ...somePeriod, accessId }),
    async (engine, { accountId: id, start = '', end = '', accessId: grant }) => {
      // Days are cut to their months, so 2024-03-15 asks for 2024-03. A missing start or end is
      // sent as an empty parameter.
      const months = new URLSearchParams({ startMonth: start.slice(0, 7), endMonth: end.slice(0, 7) });
      const path = `prov/account/${id}/bill/tag/keys?${months.toString()}`;
      return { keys: (await engine.read<{ keys?: List<string> }>(path, grant)).keys ?? [] };
    },
  ),

  dataTool(
    'qan_bill_file',
    'Makes the spreadsheet of a month of all own accounts, without those that others share. Only when the user asks for a file.',
    modelInput({ month, currency }),
    async (engine, { month: of, currency: wanted }) => {
      const toCurrency = reportingCurrency(wanted);
      const file = await engine.file('prov/bill/excel', { month: of, toCurrency });
      const text = `The bill of all own accounts in ${of}, in ${toCurrency}.`;
      // The hash depends on the content alone, so the same spreadsheet gets the same name again.
      const hash = createHash('sha256').update(file).digest('hex');
      // Set where the agent's engine doesn't save files itself.
      const folder = process.env['QAN_EXPORT_FOLDER'];
      if (folder) {
        // A changed bill of the same month gets another file name, and an unchanged one overwrites
        // itself.
        const savedAs = join(folder, `bills-${of}-${hash.slice(0, 8)}.xlsx`);
        // An existing folder is no error, but it keeps its permissions: the mode applies only to
        // folders created here.
        await mkdir(folder, { recursive: true, mode: 0o700 });
        await writeFile(savedAs, file, { mode: 0o600 });
        return { text, savedAs };
      }
      // Without a folder the whole file travels within the answer, and base64 makes it a third
      // larger: 3 MB become 4 MB.
      const resource = { uri: `qan://download/${hash}.xlsx`, mimeType: XLSX, blob: file.toString('base64') };
      return [
        { type: 'text', text },
        { type: 'resource', resource },
      ];
    },
  ),
];
