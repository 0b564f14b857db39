/*
 * Manages the percentage discounts of an account and keeps its charges in step with them. Every
 * change to a rule runs in a transaction that first writes the record and then calls
 * correctCharges for the account's number, so neither takes effect alone. Changing, enabling and
 * disabling share changeRule, and ownRule ties a discount to the account in the path before it is
 * touched.
 */
import { z } from 'zod';
import { ownAccount, type Caller, type ReadableAccount } from '../access.ts';
import { correctCharges } from '../bills/corrections.ts';
import { addRecord, changeRecord, findRecord, listRecords, removeRecords, type Stored } from '../records.ts';
import { invalid, notFound, route, type Route } from '../router.ts';

const types = [{ type: 'PercentageStdType', desc: 'Percentage discount', descCN: '百分比折扣' }];

const day = z.iso.date('A day is missing');
/**
 * A rule may last a single day, since start may equal end. The discount is a fraction above 0 and
 * up to 1, so 0.15 passes while 15 is refused.
 */
const rule = z.object({
  duration: z
    .object({ start: day, end: day })
    .refine(({ start, end }) => start <= end, 'The discount ends before it starts'),
  detail: z.object({ discount: z.number().gt(0).max(1, 'A discount is between 0 and 1') }),
});

const rules = '/v1/qan/prov/account/:accountId/discount';
const oneRule = `${rules}/:discountId` as const;

/** What is taken off an account's payable amounts, and when. */
export const discounts: Route[] = [
  route('GET', '/v1/qan/prov/discount/types', {}, () => ({ discountTypeList: types })),

  route('GET', rules, {}, async call => {
    const { id: accountId } = await ownAccount(call, call.params.accountId);
    const found = await listRecords(call.engine.database, 'discount', { having: { accountId } });
    return {
      discountList: found.map(({ id, data }) => ({
        id,
        ...data,
        desc: types.find(({ type }) => type === data.type)?.desc ?? '',
      })),
    };
  }),

  route('PUT', rules, { body: rule.extend({ type: z.string(), enabled: z.boolean() }) }, async call => {
    const account = await ownAccount(call, call.params.accountId);
    const { body } = call;
    if (!types.some(({ type }) => type === body.type)) throw invalid(`Unknown discount type "${body.type}"`);
    const { database } = await call.engine.ready();
    // Both calls must use the transaction's queries, not the database: the correction then sees
    // the new rule, and a failure in it undoes the rule as well.
    await database.transaction(async queries => {
      await addRecord(queries, 'discount', { accountId: account.id, ...body });
      await correctCharges(queries, account.number);
    });
  }),

  route('POST', rules, { body: rule.extend({ id: z.string() }) }, async call => {
    // This route names the rule in its body. The id is split off so that it isn't written into the
    // rule's data; type and enabled aren't part of this body and stay as they are.
    const { id, ...change } = call.body;
    await changeRule(call, { ...call.params, discountId: id }, change);
  }),

  route('DELETE', oneRule, {}, async call => {
    const { account, discount } = await ownRule(call, call.params);
    const { database } = await call.engine.ready();
    await database.transaction(async queries => {
      await removeRecords(queries, 'discount', [discount.id]);
      await correctCharges(queries, account.number);
    });
  }),

  ...([true, false] as const).map(enabled =>
    route('POST', `${oneRule}/${enabled ? 'enable' : 'disable'}`, {}, call =>
      changeRule(call, call.params, { enabled }),
    ),
  ),
];

type RuleParams = Record<'accountId' | 'discountId', string>;

async function changeRule(
  call: Caller,
  params: RuleParams,
  change: Partial<Stored<'discount'>['data']>,
): Promise<void> {
  const { account, discount } = await ownRule(call, params);
  const { database } = await call.engine.ready();
  await database.transaction(async queries => {
    await changeRecord(queries, 'discount', discount.id, change);
    await correctCharges(queries, account.number);
  });
}

async function ownRule(
  call: Caller,
  { accountId, discountId }: RuleParams,
): Promise<{ account: ReadableAccount; discount: Stored<'discount'> }> {
  const account = await ownAccount(call, accountId);
  const discount = await findRecord(call.engine.database, 'discount', discountId);
  // A rule of another account gets the same answer as a missing one, so the reply doesn't reveal
  // that it exists. The optional access covers the missing record, whose undefined never equals an
  // account id.
  if (discount?.data.accountId !== account.id) throw notFound('Discount');
  return { account, discount };
}
