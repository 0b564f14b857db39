import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Tour } from './tour.ts';

/** A form that takes a number. */
export interface Form {
  name: string;
  address: string;
  /** The text or title, by its message key, of the button that opens it. Absent: it is part of the page. */
  opener?: string;
  /** Amounts have cents, shares are less than 1, and a percentage has no decimals. */
  takes: 'amount' | 'share' | 'percentage';
  /** Where the field stands, and the text of the button that saves it; absent: a dialog with its own. */
  part?: string;
  save?: string;
  /** The engine's call that saves it. */
  call: { method: 'POST' | 'PUT'; path: string };
  /** The numbers that the engine has. */
  stored(tour: Tour): Promise<number[]>;
  /** What a colleague changes meanwhile beside the number, and reads back afterwards. */
  colleague?: { change(tour: Tour): Promise<unknown>; survives(tour: Tour): Promise<boolean> };
}

const MONTH = '2026-12';
const shop = 'prov/account/acc-aws-shop';
const colocation = 'prov/account/acc-manual-colo';
const data = 'prov/account/acc-gcp-data';

interface Budget {
  name: string;
  budgetPeriods: { amount: number }[];
}
const budget = async ({ ask }: Tour) => (await ask<{ budget: Budget }>('GET', 'budgets/budget-1')).budget;

const rates = async ({ ask }: Tour) => {
  type Rates = { date: string; rateList: { currencyCode: string; userRate: number }[] };
  const answer = await ask<{ dataPlane: { exchangeSet: { byDate: Rates[] } } }>('GET', 'exchange');
  return answer.dataPlane.exchangeSet.byDate.flatMap(({ date, rateList }) => rateList.map(rate => ({ date, ...rate })));
};

const enteredBill = async ({ ask }: Tour, month: string) => {
  const answer = await ask<{ dataPlane: { bills: { payment: { curr: { total: number } } }[] } }>(
    'POST',
    `${colocation}/bills`,
    {
      granularity: 'monthly',
      timePeriod: { start: month, end: month },
      groupBy: 'service',
      includes: { dimensions: [] },
      toCurrency: '',
      skipRows: true,
    },
  );
  return answer.dataPlane.bills.map(({ payment }) => Math.round(payment.curr.total * 100) / 100);
};

async function overrides({ ask }: Tour): Promise<number[]> {
  type Groups = { paymentOverride: { exist: boolean; value: number } }[];
  const request = { month: MONTH, groupBy: 'service', includes: { dimensions: [] } };
  const { override } = await ask<{ override: { groups: Groups } }>('POST', `${shop}/bill/override/list`, request);
  return override.groups.map(each => each.paymentOverride).flatMap(({ exist, value }) => (exist ? [value] : []));
}

export const FORMS: Form[] = [
  {
    name: 'bill by hand',
    address: '/bills/account/acc-manual-colo?tab=dataManagement&manage=edit',
    opener: 'bills:management.rawBill.add',
    takes: 'amount',
    call: { method: 'POST', path: `${colocation}/raw` },
    stored: tour => enteredBill(tour, MONTH),
    colleague: {
      change: ({ ask }) =>
        ask('POST', `${colocation}/raw`, {
          accountId: 'acc-manual-colo',
          billList: [{ month: '2026-10', amount: 77 }],
        }),
      survives: async tour => (await enteredBill(tour, '2026-10')).includes(77),
    },
  },
  {
    name: 'discount',
    address: '/bills/account/acc-aws-shop?tab=dataManagement&manage=discount',
    opener: 'bills:management.addDiscount',
    takes: 'share',
    call: { method: 'PUT', path: `${shop}/discount` },
    async stored({ ask }) {
      const { discountList } = await ask<{ discountList: { detail: { discount: number } }[] }>(
        'GET',
        `${shop}/discount`,
      );
      return discountList.map(({ detail }) => detail.discount);
    },
  },
  {
    name: 'reseller factor',
    address: '/bills/account/acc-gcp-data?tab=dataManagement&manage=reseller',
    opener: 'bills:reseller.periods.add',
    takes: 'share',
    call: { method: 'PUT', path: `${data}/reseller` },
    async stored({ ask }) {
      const { resellerList } = await ask<{ resellerList: { factor: number }[] }>('GET', `${data}/reseller`);
      return resellerList.map(({ factor }) => factor);
    },
  },
  {
    name: 'exchange rate',
    address: '/exchange',
    opener: 'pages:exchange.editRate',
    takes: 'amount',
    call: { method: 'POST', path: 'exchange/override' },
    stored: async tour => (await rates(tour)).map(({ userRate }) => userRate),
    colleague: {
      change: ({ ask }) =>
        ask('POST', 'exchange/override', {
          date: `${MONTH}-01`,
          rateList: [{ currencyCode: 'CHF', rateValue: 0.777 }],
        }),
      survives: async tour => (await rates(tour)).some(({ userRate }) => userRate === 0.777),
    },
  },
  {
    name: "budget's month",
    address: '/budgets/budget-1',
    opener: 'budget:budget.period.edit',
    takes: 'amount',
    call: { method: 'PUT', path: 'budgets/budget-1' },
    stored: async tour => (await budget(tour)).budgetPeriods.map(({ amount }) => amount),
    colleague: {
      change: async tour => tour.ask('PUT', 'budgets/budget-1', { ...(await budget(tour)), name: 'Renamed meanwhile' }),
      survives: async tour => (await budget(tour)).name === 'Renamed meanwhile',
    },
  },
  {
    name: 'payable amount in place of a bill',
    address: '/bills/account/acc-aws-shop?tab=dataManagement&manage=override',
    takes: 'amount',
    part: '[data-overrides]',
    save: 'bills:management.save',
    call: { method: 'POST', path: `${shop}/bill/override` },
    stored: overrides,
    colleague: {
      change({ ask }) {
        const override = { groupKey: 'Amazon S3', payment: 11, includes: { dimensions: [] }, disabled: false };
        return ask('POST', `${shop}/bill/override`, { timestamp: MONTH, groupBy: 'service', overrides: [override] });
      },
      survives: async tour => (await overrides(tour)).includes(11),
    },
  },
  {
    name: 'alert of a budget',
    address: '/budgets/budget-1',
    opener: 'budget:budget.alertRule.edit',
    takes: 'percentage',
    call: { method: 'PUT', path: 'budgets/budget-1/alert-rules' },
    async stored({ ask }) {
      const { alertRules } = await ask<{ alertRules: { thresholdPercentage: number }[] }>(
        'GET',
        'budgets/budget-1/alert-rules',
      );
      return alertRules.map(({ thresholdPercentage }) => thresholdPercentage);
    },
  },
];

const locales = join(import.meta.dirname, '..', '..', 'renderer', 'src', 'locales');

/** A text of the interface. */
export function textIn(language: string, key: string): string {
  const [file, path = ''] = key.split(':');
  const texts: unknown = JSON.parse(readFileSync(join(locales, language, `${file}.json`), 'utf8'));
  const found = path.split('.').reduce((at, name) => (at as Record<string, unknown> | undefined)?.[name], texts);
  return typeof found === 'string' ? found : textIn('en', key);
}
