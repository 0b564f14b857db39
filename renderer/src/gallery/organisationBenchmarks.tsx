import { createMemoryRouter, RouterProvider } from 'react-router';
import type { BillGroup, UBill, UBillAccount } from '#common/billRecords.ts';
import type { UBillQuery } from '#common/billRequests.ts';
import { addDays, monthEnd, monthStart, shiftMonth, today } from '#common/period.ts';
import { queryClient } from '../api/queryClient.ts';
import { OrganisationBillsPage } from '../pages/bills/organisation/OrganisationBillsPage.tsx';
import { measuredEngine } from './measuredEngine.ts';
import { median, painted } from './painted.ts';
import { money, seededRandom } from './sampleBills.ts';
import { idle, show } from './show.tsx';

const UNITS = 60;
const ACCOUNTS = 200;
const GROUPS = 12;
const ROUNDS = 9;
const month = shiftMonth(today(), -1).slice(0, 7);

const random = seededRandom(ACCOUNTS);
const accounts = Array.from({ length: ACCOUNTS }, (_, account): UBillAccount => {
  const groups = Array.from({ length: GROUPS }, (__, group): BillGroup => ({
    ...money(Math.round(9e4 * random()) / 100),
    groupKey: { key: `service ${(account * 7 + group) % 90}`, desc: '' },
    unitId: `unit-${account % UNITS}`,
    unitName: `/Unit ${account % UNITS}`,
    coverage: 1,
  }));
  const total = groups.reduce((sum, { payment }) => sum + payment.curr.total, 0);
  return {
    ...money(total),
    accountId: `account-${account}`,
    accountName: `Account ${account}`,
    accountType: 'AWS',
    groupBy: 'service',
    groups,
  };
});

function bill(id: string, timestamp: string, billByAccount: UBillAccount[], children: UBill[] = []): UBill {
  const total = billByAccount.reduce((sum, { payment }) => sum + payment.curr.total, 0);
  const granularity = timestamp.length > 7 ? 'daily' : 'monthly';
  const name = { shortName: id, fullName: `/${id}` };
  return { ...money(total), id, ...name, timestamp, granularity, currency: 'USD', billByAccount, children };
}

function billsOf(id: string, { granularity, timePeriod }: UBillQuery): UBill[] {
  const place = /^unit-(\d+)$/.exec(id)?.[1];
  const own = place === undefined ? accounts : accounts.filter((_, account) => account % UNITS === Number(place));
  if (granularity === 'monthly') {
    // The first group tells whose bill it is.
    const named = own.map((account, index) =>
      index > 0
        ? account
        : {
            ...account,
            groups: [{ ...account.groups![0]!, ...money(1e6), groupKey: { key: `all of ${id}`, desc: '' } }],
          },
    );
    const units = Array.from({ length: place === undefined ? UNITS : 0 }, (_, unit) =>
      bill(
        `unit-${unit}`,
        timePeriod.start,
        accounts.filter((__, account) => account % UNITS === unit),
      ),
    );
    return [bill(id, timePeriod.start, named, units)];
  }
  const days: UBill[] = [];
  for (let day = monthStart(timePeriod.start); day <= monthEnd(timePeriod.start); day = addDays(day, 1)) {
    days.push(
      bill(
        id,
        day,
        own.map(account => ({ ...account, groups: [] })),
      ),
    );
  }
  return days;
}

const showsBillOf = (id: string) => () =>
  document.querySelector('tbody')?.textContent.includes(`all of ${id}`) ?? false;

function answerOf(path: string, body: unknown): unknown {
  if (path.endsWith('/ruleset')) return { domainName: 'Larkfield', list: [{ id: 'rules', name: 'Rules' }] };
  if (!path.endsWith('/bills')) return {};
  const id = /\/unit\/([^/]+)\/bills$/.exec(path)?.[1] ?? 'org';
  return { dataPlane: { bills: billsOf(id, body as UBillQuery) } };
}

/** Opens the bill of a large organisation anew in each round, goes to a cost centre, and back. */
async function organisation() {
  let answered = 0;
  measuredEngine(answerOf, ({ path, body }) => {
    if (path.endsWith('/bills') && (body as UBillQuery).granularity === 'monthly') answered = performance.now();
  });
  const open: number[] = [];
  const back: number[] = [];
  const address = (path: string) => `/bills/domain/org${path}?tab=explorer&month=${month}`;
  for (let round = 0; round <= ROUNDS; round++) {
    queryClient.clear();
    const page = <OrganisationBillsPage />;
    const router = createMemoryRouter(
      [
        { path: '/bills/domain/:domainId', element: page },
        { path: '/bills/domain/:domainId/unit/:unitId', element: page },
      ],
      { initialEntries: [address('')] },
    );
    const close = show(<RouterProvider router={router} />);
    open.push((await painted(showsBillOf('org'))) - answered);
    await idle();

    await router.navigate(address('/unit/unit-7'));
    await painted(showsBillOf('unit-7'));
    await idle();
    const returned = performance.now();
    await router.navigate(address(''));
    back.push((await painted(showsBillOf('org'))) - returned);
    close();
  }
  // The first round loads and compiles what the others find.
  return { open: median(open.slice(1)), back: median(back.slice(1)) };
}

Object.assign(window, { benchmarks: { organisation } });
