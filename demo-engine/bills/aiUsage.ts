import type { BillIncludes, UnitValue, UsageBucket, UsageGroup } from '#common/billRecords.ts';
import { invalid } from '../router.ts';
import { addMoney } from './allBills.ts';

/** The dimensions of AI usage, by the bill's own that tell them. A model is told by its charge items. */
const DIMENSIONS: Readonly<Record<string, string>> = {
  model: 'service',
  project: 'project',
  app: 'app',
  costUnit: 'costUnit',
  apiKey: 'resource',
  endpoint: 'resource',
  region: 'region',
  batch: 'pay_mode',
  serviceTier: 'pay_mode',
  apiSource: 'service',
  endUser: 'owner',
  operator: 'owner',
  owner: 'owner',
};

const PREFIX = 'ai:';
const MILLION = 1_000_000;

/** Whether a request for usage asks for tokens instead of charge items. */
export const asksForAi = (accountType: string, groupBy: string): boolean =>
  groupBy.startsWith(PREFIX) || (accountType === 'OpenAI' && Object.hasOwn(DIMENSIONS, groupBy));

/** The dimension by which the charges behind such a request are read. */
export function aiDimension(groupBy: string): string {
  const name = groupBy.replace(PREFIX, '');
  if (!Object.hasOwn(DIMENSIONS, name)) throw invalid(`Unknown dimension "${groupBy}"`);
  return DIMENSIONS[name]!;
}

/** The filters of such a request in the bill's own dimensions, and the models that are left for `toAiUsage` to pick. */
export function aiIncludes({ dimensions, ...others }: BillIncludes): { includes: BillIncludes; models: string[] } {
  const models = dimensions.flatMap(({ key, values }) => (key === 'model' ? values : []));
  const own = dimensions.filter(({ key }) => key !== 'model');
  return {
    includes: { ...others, dimensions: own.map(({ key, values }) => ({ key: aiDimension(key), values })) },
    models,
  };
}

const UNITS: Readonly<Record<string, string>> = {
  input: 'input_tokens',
  cached: 'input_cached_tokens',
  output: 'output_tokens',
};

/** The charge item "gpt-5.input" is what the model gpt-5 read. */
function tokensOf({ chargeItemCode = '', chargeItemName = '', usageByUnit }: UsageGroup) {
  const [, model = chargeItemCode, kind = ''] = /^(.+)\.(input|cached|output)$/.exec(chargeItemCode) ?? [];
  const quantity = usageByUnit?.[0];
  if (!quantity?.unit.includes('token')) return { model: model || chargeItemName, values: [] };
  const unit = UNITS[kind] ?? 'embedding_tokens';
  const { curr, prev, est } = quantity;
  const value: UnitValue = { ...quantity, unit, curr: curr * MILLION, prev: prev * MILLION, est: est * MILLION };
  return { model, values: [value] };
}

/** Whether a provider's accounts can have AI usage; whoever sells more than models asks with a prefix. */
export const aiGroupBy = (accountType: string): string | undefined =>
  accountType === 'OpenAI' ? 'model' : CLOUDS.has(accountType) ? `${PREFIX}model` : undefined;

const CLOUDS = new Set(['AlibabaCloud', 'TencentCloud', 'Volcengine', 'HuaweiCloud', 'BaiduCloud', 'GCP']);

/** Charge items folded into one row for each group, with the tokens of each kind. `models`: empty for all. */
export function toAiUsage(
  buckets: readonly UsageBucket[],
  groupBy: string,
  cachedInInput: boolean,
  models: readonly string[] = [],
): UsageBucket[] {
  const byModel = groupBy.replace(PREFIX, '') === 'model';
  return buckets.map(bucket => {
    const rows = (bucket.byGroup ?? [])
      .map(row => ({ row, ...tokensOf(row) }))
      // A cloud bills much else.
      .filter(({ values }) => values.length > 0 || !groupBy.startsWith(PREFIX))
      .filter(({ model }) => models.length === 0 || models.includes(model));
    const groups = Map.groupBy(rows, ({ row, model }) => (byModel ? model : (row.groupKey?.key ?? '')));
    return {
      ...bucket,
      byGroup: Array.from(groups, ([key, entries]): UsageGroup => {
        const first = entries[0]!.row;
        const tokens = new Map<string, UnitValue>();
        const add = (unit: string, value: UnitValue) => {
          const known = tokens.get(unit) ?? { ...value, unit, curr: 0, prev: 0, est: 0 };
          const { curr, prev, est } = value;
          tokens.set(unit, { ...known, curr: known.curr + curr, prev: known.prev + prev, est: known.est + est });
        };
        for (const value of entries.flatMap(({ values }) => values)) {
          add(value.unit, value);
          if (cachedInInput && value.unit === 'input_cached_tokens') add('input_tokens', value);
        }
        return {
          uniqKey: `ai|${key}`,
          groupKey: { key, desc: byModel ? '' : (first.groupKey?.desc ?? '') },
          ...(first.accountType && { accountType: first.accountType }),
          bill: { ...first.bill, ...addMoney(entries.map(({ row }) => row.bill)) },
          usageByUnit: [...tokens.values()],
        };
      }),
    };
  });
}
