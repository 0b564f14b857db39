/*
 * Renders GroupUsageTable against two kinds of fake engine: one answers with a page and a total,
 * the other with plain lists per period. With the first, paging, search and filters must reach the
 * requests; with the second, the table does that work itself and adds up the periods of a range.
 * The last tests open a charge item's resources and retry after a failure.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, describe, expect, test } from 'vitest';
import { money, usage } from '#common/billFixtures.ts';
import type { UsageGroup } from '#common/billRecords.ts';
import type { ResourceSummaryQuery, UsageQuery } from '#common/billRequests.ts';
import { bucketsOf } from '#common/segments.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { GroupUsageTable, type GroupUsageTableProps } from './GroupUsageTable.tsx';

beforeEach(async () => {
  // The tests share this client, and answers left in it could keep a later test from asking the
  // engine.
  queryClient.clear();
  await i18n.changeLanguage('en');
});

/**
 * The defaults describe the group S3 in the bill of March 2024; `props` are spread last, so a test
 * passes just what differs.
 */
function show(props: Partial<GroupUsageTableProps> = {}) {
  return render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <GroupUsageTable
          accountId="shop"
          accountType="AWS"
          groupBy="service"
          groupKey="S3"
          abill={{ timestamp: '2024-03', granularity: 'monthly' }}
          currency="CNY"
          filterDimensions={[]}
          {...props}
        />
      </ToastProvider>
    </QueryClientProvider>,
  );
}

const item = (name: string, payment: number): UsageGroup =>
  usage(name, payment, {
    chargeItemName: name,
    chargeItemCode: `code-${name}`,
    dimList: [{ groupBy: 'region', groupKey: { key: 'eu', desc: 'Europe' } }],
  });
/**
 * Gives the names in the order of the rows, and an empty list instead of an error while there are
 * none, so that waitFor can poll it.
 */
const names = () => screen.queryAllByTitle(/^(Storage|Requests|Transfer)$/).map(({ textContent }) => textContent);
const press = (name: string) => userEvent.click(screen.getByRole('button', { name }));

describe('an engine that pages', () => {
  const engineOfPages = () =>
    fakeEngine(({ body }) => {
      const { globalFilter = '' } = (body as UsageQuery).detailPage!;
      // Both rows are equal, to show that the table keeps them apart. A search that starts with
      // 'none' finds nothing, and `rows.length && 25` then gives a total of 0; otherwise 25 rows
      // make three pages.
      const rows = globalFilter.startsWith('none') ? [] : [item('Storage', 5), item('Storage', 5)];
      return success({ detailPage: { rows, total: rows.length && 25, facets: { 'dim-region': ['eu', 'us'] } } });
    });
  const pages = ({ requests }: ReturnType<typeof fakeEngine>) =>
    requests.map(({ body }) => (body as UsageQuery).detailPage!);

  test('is asked for one page at a time; another search starts at the first', async () => {
    const engine = engineOfPages();
    show();
    // Rows of one key are all there.
    await waitFor(() => expect(names()).toEqual(['Storage', 'Storage']));
    expect(engine.requests[0]!.body).toMatchObject({
      includes: { dimensions: [{ key: 'service', values: ['S3'] }] },
      detailMode: 'stream',
    });
    await press('Next page');
    await screen.findByText('2 / 3');
    await userEvent.type(screen.getByPlaceholderText('Search charge items…'), 'a');
    await screen.findByText('1 / 3');
    // Taking the search back doesn't take the table back to where it was.
    await press('Clear search');
    await screen.findByText('1 / 3');
    // Exactly four requests, with pages counted from 1: a search begun on page 2 goes straight to
    // page 1 and doesn't first ask for page 2 with the new text.
    expect(pages(engine).map(({ page, globalFilter }) => [page, globalFilter])).toEqual([
      [1, ''],
      [2, ''],
      [1, 'a'],
      [1, ''],
    ]);
  });

  test('names the values to filter by, also when a search finds nothing', async () => {
    const engine = engineOfPages();
    show();
    await screen.findByText('1 / 3');
    await userEvent.click(screen.getByPlaceholderText('Search charge items…'));
    await userEvent.paste('none');
    await screen.findByText('No matching results');
    await press('Filter');
    await userEvent.click(within(screen.getByRole('dialog')).getByRole('button', { name: 'Region' }));
    // The rows carry 'eu' alone, so 'us' has to come from the facets of the engine's answer.
    await userEvent.click(screen.getByRole('checkbox', { name: 'us' }));
    await waitFor(() => expect(pages(engine).at(-1)!.columnFilters).toEqual([{ id: 'dim-region', value: ['us'] }]));
  });
});

describe('an engine that knows no pages', () => {
  const engineOfLists = () =>
    fakeEngine(({ body }) => {
      // Gives one list per month or day of the period. Storage is missing in February 2024, which
      // leaves a gap that the sums have to bridge.
      const { timePeriod, granularity } = body as UsageQuery;
      const usageList = bucketsOf(timePeriod, granularity).map(timestamp => ({
        timestamp,
        byGroup: [item('Requests', 1), ...(timestamp === '2024-02' ? [] : [item('Storage', 2)])],
      }));
      return success({ usageList });
    });

  test('has its rows sorted and searched here', async () => {
    engineOfLists();
    show();
    await waitFor(() => expect(names()).toEqual(['Storage', 'Requests']));
    await userEvent.click(screen.getByPlaceholderText('Search charge items…'));
    // The text matches the code, not the name; its leading space and its capitals don't count.
    await userEvent.paste(' code-REQ');
    await waitFor(() => expect(names()).toEqual(['Requests']));
    expect(screen.getByText('1–1 / 1')).toBeTruthy();
  });

  test('is asked for every part of a range, whose days add up to their month', async () => {
    const engine = engineOfLists();
    show({ start: '2024-01', end: '2024-03-10' });
    await waitFor(() => expect(names()).toEqual(['Storage', 'Requests']));
    const asked = engine.requests.map(({ body }) => body as UsageQuery);
    // The first request tries for a page and gets lists, so the same months are asked for again
    // without the mode. The ten days of March are part of a month and go out as days, in pieces of
    // eight and two.
    expect(asked.map(({ detailMode, timePeriod: { start, end } }) => `${detailMode} ${start} ${end}`)).toEqual([
      'stream 2024-01 2024-02',
      'undefined 2024-01 2024-02',
      'undefined 2024-03-01 2024-03-08',
      'undefined 2024-03-09 2024-03-10',
    ]);
    // Several periods have none before them to be compared with.
    expect(document.body.textContent).not.toMatch(/[▲▼]/);
    // January and ten days of March.
    const payment = screen.getAllByText('22').at(-1)!.closest('.cursor-help')!;
    await userEvent.hover(payment);
    // The periods run from the latest back. In March ten days of 2 make 20, January has 2, and the
    // dash marks February, where the item is absent.
    expect((await screen.findByRole('tooltip')).textContent).toBe('By period2024-03¥20.002024-02—2024-01¥2.00');
  });
});

test('a charge item unfolds into its resources, the largest in the amount of the anomaly first', async () => {
  const charged = { code: 'code-Storage', name: 'Storage', bill: { ...money(3), currency: 'CNY' }, elements: [] };
  // The disk cost 9 altogether but 3 by the Storage item, so the two can be told apart below.
  const disk = { ...money(9), mrn: '', resourceId: 'disk', chargeItems: [charged] };
  const engine = fakeEngine(({ path }) =>
    path.endsWith('/list-resource-bill-summary')
      ? success({ summaries: [disk], total: 1 })
      : success({ detailPage: { rows: [item('Storage', 5)], total: 1 } }),
  );
  // Leaves out the requests for charge items, whose path ends in '/v2', and keeps those for
  // resources.
  const asked = () => engine.requests.flatMap(({ path, body }) => (path.endsWith('/v2') ? [] : [body]));
  show({ subRBillExpand: { groupBy: 'tag::env', billType: 'invoice', filterDimensions: [] } });
  await screen.findByText('code-Storage');
  expect(asked()).toEqual([]);
  await press('Expand');
  // What the resource cost by this charge item, not all that it cost.
  const cells = within((await screen.findByText('disk')).closest('tr')!).getAllByRole('cell');
  expect(cells.at(-1)!.textContent).toMatch(/^¥3.00/);

  const resources = within(screen.getByText('disk').closest('table')!);
  // The search stays within the inner table, as the outer one may have a header of the same name.
  // The resources already start with the largest invoice, so this click turns the order round.
  await userEvent.click(within(resources.getByRole('columnheader', { name: 'Invoice' })).getByRole('button'));
  await waitFor(() => expect(asked()).toHaveLength(2));
  expect(asked().map(body => (body as ResourceSummaryQuery).scope.sort)).toEqual([
    { column: 'invoice', desc: true },
    { column: 'invoice', desc: false },
  ]);
});

test('a failure can be tried again', async () => {
  let status = 500;
  // The handler reads `status` at every call, so setting it to 200 later changes the answer to the
  // retry.
  fakeEngine(() => ({ status, ...success({ usageList: [] }) }));
  show();
  const retry = await screen.findByRole('button', { name: 'Retry' });
  status = 200;
  await userEvent.click(retry);
  expect(await screen.findByText('No charge item data')).toBeTruthy();
});
