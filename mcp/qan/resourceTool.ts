import type { List, Metric, ResourceBillSummary } from '#common/billRecords.ts';
import { lastPostedDay, LATEST_BILLS, supportsDailyCostData } from '#common/estimates.ts';
import { modelInput } from '#common/modelInput.ts';
import { addDays, isWholeMonths, today } from '#common/period.ts';
import { amountsOf, type Listed, listed, MOVED, movedMost, sumsOf } from './amounts.ts';
import { beginsWithin, billedUpTo, monthsWithout, readMonths, readTotals, toldUpTo } from './billedUpTo.ts';
import { dataTool, daysOf, periodInAccount } from './dataTool.ts';
import { missedIn } from './dimensions.ts';
import { begunWithin } from './lacking.ts';
import { daysBefore, keyOf, MOST_COMPARED, readChanges } from './resourceChanges.ts';
import { onlyPart } from './sharedTargets.ts';

const isBilledByMonth = ({ accountType }: ResourceBillSummary) => !supportsDailyCostData(accountType);
const isPaid = ({ payment }: ResourceBillSummary) => !!payment?.curr?.total;
const MORE_RESOURCES =
  'There are more than these, so one that only another list names may be neither new nor gone. qan_bills tells what all cost together';

export const resourceTool = dataTool(
  'qan_resources',
  "Lists an account's most expensive resources in a period. Of several accounts the dearest may be in a small one: ask each whose bill is larger than what you have found, all in one currency. What is notBilledSince a day has ended, unless it is paid by the year: don't advise to stop or cancel it. Of the others, too, ask for the last days before you do. To count what there is now, as servers, take those of the last whole day, and of the 31 days up to it those with a subscription: a longer time also lists what has ended within it. What is notNew was there before, though its previousPayment is 0: it is paid by the month, had another tag or none, or a savings plan or reservation covered it. What has begunBefore the period isn't new in it, only beside the days compared with. What has begunAfter the first of these was paid for a part of them only: it has become dearer only if it costs more than in the last week before the period, so compare weeks before you say it. What is billedOnlyBefore cost something in those days and nothing in the period: name it among what fell. It has ended, unless it is paid by the year or off at times, as at weekends. Tags aren't listed, which doesn't mean that there are none: to learn whose a resource is, ask with tag for each value of such a key (qan_bill_dims).",
  modelInput(periodInAccount),
  async (engine, input) => {
    const { accountId: id, start, end, accessId: grant, ...rest } = input;
    const timePeriod = daysOf(start, end);
    const before = daysBefore(timePeriod);
    const known = readMonths(engine, id, { start: before.start, end }, grant);
    const [billed, part, months] = await Promise.all([
      billedUpTo(engine, id, timePeriod, grant, known),
      onlyPart(engine, id, grant),
      known,
    ]);
    const lacked = months ? monthsWithout(timePeriod, months) : [];
    // Of a period that isn't billed to its end, the one before would be longer.
    const isOver = timePeriod.end < today() && timePeriod.end <= billed;
    // What lacks a month is no measure for another period, nor can it be measured by one.
    const isWhole = isOver && !!months && lacked.length === 0;
    const isCutBefore =
      isWhole && (monthsWithout(before, months).length > 0 || (await beginsWithin(engine, id, before, months, grant)));
    const isCompared = isWhole && !isCutBefore;
    const list = async (asked: object) => {
      const { summaries } = await engine.query<{ summaries?: List<ResourceBillSummary> }>(
        `prov/account/${id}/list-resource-bill-range-summary`,
        {
          timePeriod,
          includes: { dimensions: rest.filters, tag: rest.tag ?? null },
          toCurrency: rest.currency,
          summaryOnly: true,
          skipTotal: true,
          ...asked,
        },
        grant,
      );
      return summaries ?? [];
    };
    const dearestBy = (sortBy: Metric) =>
      list({
        // The engine knows the costs before only of the period that it is told.
        ...(isCompared && { comparisonPeriod: before }),
        // One more tells whether these are all. Which of them have moved most is found among more.
        limit: Math.max(rest.top, isCompared ? MOST_COMPARED : 0) + 1,
        sortBy,
      });
    let found = await dearestBy('payment');
    if (!isWholeMonths(timePeriod.start, timePeriod.end) && found.some(isBilledByMonth))
      throw new Error('This account is billed by the month only: ask for whole months');
    const paid = new Set(found.slice(0, rest.top).filter(isPaid).map(keyOf));
    // Credits have paid for the last ones, and perhaps for what was billed most. Beside that stands all that was paid for.
    if (found.length > rest.top && !isPaid(found[rest.top]!)) {
      const billed = await dearestBy('invoice');
      const known = new Set(billed.map(keyOf));
      found = [...billed, ...found.filter(each => paid.has(keyOf(each)) && !known.has(keyOf(each)))];
    }
    const { gone, wasThere, marksOf } = await readChanges(found, {
      timePeriod,
      before: isCompared ? before : undefined,
      filters: rest.filters,
      list,
      async isBilledNow() {
        const lastDays = { start: addDays(today(), -LATEST_BILLS), end: today() };
        const frames = [{ granularity: 'daily', timePeriod: lastDays }] as const;
        return !!lastPostedDay(await readTotals(engine, id, frames, grant).catch(() => []), today());
      },
    });
    const nameOf = (resource: ResourceBillSummary) => ({
      id: resource.resourceId,
      name: resource.alias || undefined,
      service: resource.serviceName,
      kind: resource.resourceTypeName || undefined,
      region: resource.regionName || undefined,
      // They may differ.
      currency: resource.currency || rest.currency || undefined,
    });
    const entries: Listed[] = found.map(resource => ({
      key: keyOf(resource),
      money: resource,
      name: () => ({ ...nameOf(resource), ...marksOf(resource) }),
    }));
    // Where many servers renew on one day, each has risen as much as a new one.
    const others = entries.slice(0, MOST_COMPARED).filter(({ key }) => !wasThere(key));
    const moved = isCompared ? movedMost([others], Math.floor(rest.top / MOVED)) : [];
    const chosen = entries.filter(({ key }, index) => index < rest.top || paid.has(key) || moved.includes(key));
    // Whole days alone can be compared with those before: beside the list of the last month, others would seem to be new.
    const [lastWhole] = [billed, addDays(today(), -1)].toSorted();
    // An account that begins with the first day has all of them.
    const begins = begunWithin(months ?? [], { start: addDays(timePeriod.start, 1) });
    // In the month after an account was connected only the last weeks can be compared.
    const lastWeek = addDays(timePeriod.end, -6);
    const [since = timePeriod.start] = Object.keys(begins.billedOnlySince ?? {});
    const weeksTell = since <= addDays(lastWeek, -7) && found.length > 0 && !found.some(isBilledByMonth);
    const nothingListed = isOver
      ? 'Not every provider bills by resource: qan_usage lists what was paid for'
      : 'There may be no bills of this time yet, and not every provider bills by resource';
    return {
      ...part,
      ...(found.length > 0 || gone.length > 0 ? {} : { nothingListed }),
      ...(isOver ? {} : { partial: true, ...toldUpTo(billed, timePeriod) }),
      ...(lacked.length > 0 ? { withoutBills: lacked } : {}),
      // What a resource cost in the last days of a month would pass for its price by the month.
      ...begins,
      ...(isCompared && { previousPaymentIsOf: before }),
      ...(isCutBefore && {
        notCompared: `The account has no bills of all days from ${before.start} to ${before.end}, with which these would be compared: ${weeksTell ? `asked what rose, fell or is new, ask again with the start ${lastWeek}, which compares two weeks` : 'nothing tells what rose or is new'}`,
      }),
      ...(!isOver &&
        timePeriod.start <= lastWhole! &&
        !found.some(isBilledByMonth) && {
          notCompared: `Asked what rose, fell or is new, ask again with the end ${lastWhole}: that compares with as many days before`,
        }),
      ...(await missedIn(engine, id, [...found, ...gone], input)),
      ...(found.length > chosen.length && { moreExist: MORE_RESOURCES }),
      resources: listed(chosen, new Set(chosen.map(({ key }) => key)), isCompared ? amountsOf : sumsOf),
      ...(gone.length > 0 && {
        billedOnlyBefore: gone.slice(0, rest.top).map(resource => {
          const { payment: previousPayment, invoice: previousInvoice } = sumsOf(resource);
          return {
            ...nameOf(resource),
            payment: 0,
            previousPayment,
            ...(previousInvoice !== previousPayment && { previousInvoice }),
          };
        }),
      }),
    };
  },
);
