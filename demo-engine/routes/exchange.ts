/*
 * Shows the monthly exchange rates and lets the administrator override them. Reading combines the
 * system's rate for each currency and month with the stored overrides, then turns the same figures
 * into one series per currency for a chart. Overrides are kept in one record per month, with the
 * month as its id, and a write merges the submitted rates into that record.
 */
import { z } from 'zod';
import { ownerOf } from '../access.ts';
import { ownRates } from '../bills/rates.ts';
import { addMonths, listMonths } from '../days.ts';
import { addRecord, changeRecord, findRecord, workspace } from '../records.ts';
import { forbidden, invalid, route, type Route } from '../router.ts';
import { baseCurrency, currencies, systemRate } from '../sample/rates.ts';

const override = z.object({
  date: z.string().regex(/^\d{4}-\d{2}/),
  rateList: z.array(z.object({ currencyCode: z.string(), rateValue: z.number().positive() })),
});

/** Exchange rates, one list for each month. */
export const exchange: Route[] = [
  route('GET', '/v1/qan/exchange/currencies', {}, () => ({ dataPlane: { currencies } })),

  route('GET', '/v1/qan/exchange', {}, async ({ engine }) => {
    const thisMonth = engine.today().slice(0, 7);
    const months = listMonths(addMonths(thisMonth, -13), thisMonth);
    const overrides = await ownRates(engine.database);
    const byDate = months.map(month => ({
      date: `${month}-01`,
      isOld: month !== thisMonth,
      rateList: currencies.map(currencyCode => {
        const rate = systemRate(currencyCode, month);
        const userRate = overrides.get(month)?.[currencyCode];
        // Without an override, userRate repeats the system's rate, so readers can use it directly;
        // overridden tells the two cases apart.
        return { currencyCode, rate, userRate: userRate ?? rate, overridden: userRate !== undefined };
      }),
    }));
    // The index works because each rateList is built from currencies in the same order. Filtering
    // or sorting one of them alone would mix up the series.
    const history = currencies.map((groupName, index) => ({
      groupName,
      timestamps: byDate.map(({ date }) => date),
      values: byDate.map(({ rateList }) => rateList[index]!.userRate),
    }));
    return { dataPlane: { exchangeSet: { baseCode: baseCurrency, byDate } }, chartPlane: { history } };
  }),

  route('POST', '/v1/qan/exchange/override', { body: override }, async call => {
    const { engine, body } = call;
    // All bills are converted by them, whoever's they are.
    if (ownerOf(call) !== workspace) throw forbidden('Only the administrator changes exchange rates');
    // A full day is accepted but only its month counts: "2024-03-15" becomes "2024-03".
    const month = body.date.slice(0, 7);
    const stored = await findRecord(engine.database, 'exchange', month);
    // Starts from a copy of the stored rates, or from nothing, so currencies absent from the
    // request keep their overrides.
    const rates = { ...stored?.data.rates };
    for (const { currencyCode, rateValue } of body.rateList) {
      // Checks run before anything is written, so one bad entry in the list leaves the stored
      // rates unchanged.
      if (!currencies.includes(currencyCode)) throw invalid(`Unknown currency "${currencyCode}"`);
      if (currencyCode === baseCurrency && rateValue !== 1)
        throw invalid(`${baseCurrency} is always worth 1 ${baseCurrency}`);
      // The system's own rate takes the override back.
      if (rateValue === systemRate(currencyCode, month)) delete rates[currencyCode];
      else rates[currencyCode] = rateValue;
    }
    // The complete merged set is written, even when taking back the last override has left it
    // empty.
    if (stored) await changeRecord(engine.database, 'exchange', month, { rates });
    else await addRecord(engine.database, 'exchange', { rates }, { id: month });
  }),
];
