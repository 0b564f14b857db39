/*
 * Keeps budgets with their periods and alert rules, and reports how much of the current period is
 * spent. Each handler that works on a single budget first fetches it through `ownBudget`, and
 * rules are reached only through their budget, so access is settled before anything is read or
 * changed. Periods live inside the budget's record, while rules are records of their own that
 * point to it by `budgetId`.
 */
import { z } from 'zod';
import { type Caller, isOwn, ownerOf, ownRecord, ownRecords } from '../access.ts';
import { currentPeriodOf, knownSpending } from '../bills/budgetSpending.ts';
import {
  addRecord,
  type BudgetPeriodRecord,
  changeRecord,
  findRecord,
  listRecords,
  removeMatching,
  removeRecords,
  type Stored,
} from '../records.ts';
import { notFound, route, type Route } from '../router.ts';
import { newId } from '../users.ts';
import { text } from './inputs.ts';

/**
 * The patterns are anchored at the start only, so a full timestamp such as 2024-05-01T00:00:00Z
 * passes and keeps its time part.
 */
const period = z.object({
  id: text,
  budgetId: text,
  // Kept as they were written: a client reads the month from the text, whatever its time zone.
  startDate: z.string().regex(/^\d{4}-\d{2}-\d{2}/, 'A period needs a first day'),
  endDate: z.string().regex(/^\d{4}-\d{2}-\d{2}/, 'A period needs a last day'),
  amount: z.number().positive('The amount must be greater than 0'),
  currency: z.string().min(3),
  createdAt: text,
  updatedAt: text,
  userId: text,
});

/**
 * Creating and changing share this schema, defaults included. A change that leaves out
 * `budgetPeriods` therefore saves an empty list rather than keeping the old periods.
 */
const fields = z.object({
  name: z.string().refine(name => name.trim() !== '', 'A name is missing'),
  type: z.string().default('standard'),
  targetId: text,
  targetType: z.enum(['account', 'unit']),
  rbacAccessId: text,
  attributes: z.record(z.string(), z.unknown()).default({}),
  budgetPeriods: z.array(period).default([]),
  periodType: z.string().default('monthly'),
});

const rule = z.object({
  thresholdPercentage: z.number(),
  webhookId: z.string().min(1, 'A channel is missing'),
  webhookType: text,
  isEnabled: z.boolean(),
});

const all = '/v1/qan/budgets';
/**
 * `as const` keeps the path as a literal type; without it the template would be typed as a plain
 * string.
 */
const one = `${all}/:budgetId` as const;
const rules = `${one}/alert-rules` as const;
const oneRule = `${rules}/:ruleId` as const;

/** A channel that is gone doesn't stop a rule from being changed. */
async function refuseForeignChannel(call: Caller, id: string): Promise<void> {
  const channel = await findRecord(call.engine.database, 'channel', id);
  // Somebody else's channel is reported as missing, so the answer doesn't reveal that it exists.
  if (channel && !isOwn(channel, call)) throw notFound('Channel');
}

const ownBudget = (call: Caller, id: string) => ownRecord(call, 'budget', id, 'Budget');

/**
 * Owning the budget isn't enough: the rule must also belong to it. A rule id that doesn't exist
 * gives undefined here and ends in the same answer as a rule of another budget.
 */
async function ownRule(call: Caller, budgetId: string, id: string): Promise<Stored<'budgetRule'>> {
  const budget = await ownBudget(call, budgetId);
  const found = await findRecord(call.engine.database, 'budgetRule', id);
  if (found?.data.budgetId !== budget.id) throw notFound('Alert rule');
  return found;
}

/** Periods that a client has just made get ids of their own. */
const stored = (periods: BudgetPeriodRecord[], budgetId: string, userId: string) =>
  periods.map(each => ({
    ...each,
    id: each.id && !each.id.startsWith('temp-') ? each.id : newId('p'),
    budgetId,
    userId: each.userId || userId,
  }));

async function shown(call: Caller, { id, owner, data }: Stored<'budget'>) {
  const current = currentPeriodOf(data, call.engine);
  // Without a current period there is nothing to measure against, and the spending is reported as
  // 0.
  const spent = current ? await knownSpending(call, data, current) : 0;
  return { id, userId: owner, ...data, currentPeriodSpending: spent };
}

const shownRule = ({ id, data }: Stored<'budgetRule'>) => ({ id, ...data });

/** What may be spent, and who hears of it before it is. */
export const budgets: Route[] = [
  route('GET', all, {}, async call => {
    // The sample company's are made from its charges.
    await call.engine.ready();
    const list = await ownRecords(call, 'budget');
    return { budgets: await Promise.all(list.map(budget => shown(call, budget))) };
  }),

  route('POST', all, { body: fields }, async call => {
    const { database } = call.engine;
    // The id is made before the record, because the periods inside it already have to carry it as
    // their `budgetId`.
    const id = newId('b');
    const budgetPeriods = stored(call.body.budgetPeriods, id, call.user.id);
    const budget = await addRecord(database, 'budget', { ...call.body, budgetPeriods }, { id, owner: ownerOf(call) });
    return { budget: await shown(call, budget) };
  }),

  route('GET', one, {}, async call => ({ budget: await shown(call, await ownBudget(call, call.params.budgetId)) })),

  route('PUT', one, { body: fields }, async call => {
    const { id } = await ownBudget(call, call.params.budgetId);
    // Periods sent back with their ids keep them, and only empty or `temp-` ids are replaced, so a
    // period stays the same one across changes.
    const budgetPeriods = stored(call.body.budgetPeriods, id, call.user.id);
    await changeRecord(call.engine.database, 'budget', id, { ...call.body, budgetPeriods });
  }),

  route('DELETE', one, {}, async call => {
    const { database } = call.engine;
    const { id: budgetId } = await ownBudget(call, call.params.budgetId);
    // Rules go first: a failure between the two steps leaves a budget without rules, which can
    // still be deleted, rather than rules whose budget is gone and which no route could reach.
    await removeMatching(database, 'budgetRule', { budgetId });
    await removeRecords(database, 'budget', [budgetId]);
  }),

  route('GET', rules, {}, async call => {
    const { id: budgetId } = await ownBudget(call, call.params.budgetId);
    const list = await listRecords(call.engine.database, 'budgetRule', { having: { budgetId } });
    return { alertRules: list.map(shownRule) };
  }),

  route('POST', rules, { body: rule }, async call => {
    const { id: budgetId } = await ownBudget(call, call.params.budgetId);
    await refuseForeignChannel(call, call.body.webhookId);
    // `budgetId` comes from the budget just checked, not from the body, so a rule can't be
    // attached to another budget.
    const added = { ...call.body, budgetId, lastAlertedAt: '' };
    await addRecord(call.engine.database, 'budgetRule', added);
  }),

  route('PUT', oneRule, { body: rule }, async call => {
    const { id } = await ownRule(call, call.params.budgetId, call.params.ruleId);
    await refuseForeignChannel(call, call.body.webhookId);
    await changeRecord(call.engine.database, 'budgetRule', id, call.body);
  }),

  route('DELETE', oneRule, {}, async call => {
    const { id } = await ownRule(call, call.params.budgetId, call.params.ruleId);
    await removeRecords(call.engine.database, 'budgetRule', [id]);
  }),
];
