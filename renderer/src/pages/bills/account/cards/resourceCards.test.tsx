/*
 * Tests both resource cards from the filters down to the text on the page, with a fake engine in
 * place of the real one. The filter function is checked directly first. The other tests go through
 * one helper, which renders either card and hands back the recorded requests. They cover which
 * call is made, what a row shows, which answers count as failures and when nothing is asked.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { abill, group, money } from '#common/billFixtures.ts';
import type { ABill, BillFilters, ResourceBillSummary } from '#common/billRecords.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { i18n } from '#page/config/i18n.ts';
import { RangeTopResourcesCard } from './RangeTopResourcesCard.tsx';
import { resourceCardIncludes } from './resourceCardIncludes.ts';
import { TopResourcesCard } from './TopResourcesCard.tsx';

beforeEach(async () => {
  await i18n.changeLanguage('en');
});

const region = { key: 'region', values: ['eu'] };
const owner = { key: 'owner', values: ['me'] };
/**
 * The first bill has one usable group, `prod`; the second has none, since "" and "N/A" both stand
 * for no value.
 */
const bills = [
  abill('2024-01', [group('prod', 1), group('N/A', 1)]),
  abill('2024-02', [group('', 1), group('N/A', 1)]),
];

// Grouping by a plain dimension leaves the filters as given. A tag grouping replaces the owner
// filter, as there is room for one tag. A virtual tag keeps it and adds two entries under the same
// key. The last case has the second bill alone, which leaves no values and so an empty axis.
test.each([
  { groupBy: 'service', bills, is: { dimensions: [region], tag: owner, emptyAxis: false } },
  {
    groupBy: 'tag::team',
    bills,
    is: { dimensions: [region], tag: { key: 'team', values: ['prod'] }, emptyAxis: false },
  },
  {
    groupBy: 'vtag::env',
    bills,
    is: {
      dimensions: [region, { key: 'vtag::env', values: [] }, { key: 'vtag::env', values: ['prod'] }],
      tag: owner,
      emptyAxis: false,
    },
  },
  {
    groupBy: 'tag::team',
    bills: bills.slice(1),
    is: { dimensions: [region], tag: { key: 'team', values: [] }, emptyAxis: true },
  },
])('resources grouped by $groupBy are those of the shown groups', ({ groupBy, bills: shown, is }) => {
  expect(resourceCardIncludes(shown, groupBy, [region], owner)).toEqual(is);
});

/**
 * The blank alias makes the row fall back to the resource id, which is why tests wait for "i-1".
 * The cast lets the fixture leave out fields that these tests don't need.
 */
const summary = (fields: Partial<ResourceBillSummary>) =>
  ({ ...money(100), mrn: 'm', resourceId: 'i-1', alias: ' ', currency: 'USD', ...fields }) as ResourceBillSummary;

const noFilters: BillFilters = { filterDimensions: [] };

interface Given {
  bill: ABill;
  /** The end of a range that begins with the bill. */
  until?: string;
  answer?: object;
  hasResourceBill?: boolean;
  groupBy?: string;
  metric?: 'invoice';
}

/**
 * `until` chooses the card: with it the range card gets the bill as its single one, without it the
 * bill's own card is shown.
 */
function show({ bill, until, answer, groupBy = 'service', ...given }: Given) {
  // Fields of `answer` overwrite the default list, so `summaries: null` takes it away and `{}`
  // keeps it without any flags.
  const fake = fakeEngine(() => success({ summaries: [summary({})], ...answer }));
  const props = { accountId: 'a1', currency: 'USD', groupBy, ...noFilters, ...given };
  // A new client for each call keeps cached answers from leaking between tests. Without retries a
  // failure shows at once, and `networkMode` lets queries run whatever the online state.
  const { container } = render(
    <QueryClientProvider
      client={new QueryClient({ defaultOptions: { queries: { retry: false, networkMode: 'always' } } })}
    >
      {until ? (
        <RangeTopResourcesCard {...props} vizoze={[bill]} start={bill.timestamp} end={until} />
      ) : (
        <TopResourcesCard {...props} abill={bill} />
      )}
    </QueryClientProvider>,
  );
  return { ...fake, container };
}

/**
 * This type isn't ranked by the short list, so its month and its range take the other ways.
 */
const ksyun = abill('2024-03', [], { type: 'Ksyun' });
/**
 * Both flags are needed for a short list to be accepted; a test that sends fewer gets a failure.
 */
const light = { summaryOnly: true, totalOmitted: true };

// The three cases cover the three requests: the short ranking with a comparison, the paged
// summary, and the full range. The last has neither `skipTotal` nor a comparison period, and its
// months are sent as they were given.
test.each<Given & { case: string; asks: [string, object] }>([
  {
    case: 'a month with the month before',
    bill: abill('2024-03', []),
    answer: light,
    metric: 'invoice',
    asks: [
      'list-resource-bill-range-summary',
      {
        timePeriod: { start: '2024-03-01', end: '2024-03-31' },
        comparisonPeriod: { start: '2024-02-01', end: '2024-02-29' },
        includes: { dimensions: [] },
        toCurrency: 'USD',
        limit: 5,
        summaryOnly: true,
        skipTotal: true,
        sortBy: 'invoice',
      },
    ],
  },
  {
    case: 'a month where only the paged list is ranked',
    bill: ksyun,
    asks: [
      'list-resource-bill-summary',
      {
        timestamp: '2024-03',
        granularity: 'monthly',
        includes: { dimensions: [] },
        toCurrency: 'USD',
        scope: {
          paginator: { page: 1, pageSize: 5 },
          sort: { column: 'payment', desc: true },
          globalFilter: { query: '' },
          columnFilters: '[]',
        },
      },
    ],
  },
  {
    case: 'a range there, which is counted',
    bill: ksyun,
    until: '2024-05',
    asks: [
      'list-resource-bill-range-summary',
      {
        timePeriod: { start: '2024-03', end: '2024-05' },
        includes: { dimensions: [] },
        toCurrency: 'USD',
        limit: 5,
        summaryOnly: false,
        sortBy: 'payment',
      },
    ],
  },
])('the card of $case', async ({ asks: [path, body], ...given }) => {
  const { requests } = show(given);
  // Waiting for the row makes sure that the answer has arrived before the requests are compared.
  await screen.findByText('i-1');
  // Comparing the whole list also proves that there was exactly one request.
  expect(requests.map(request => [request.path.split('/').at(-1), request.body])).toEqual([[path, body]]);
});

test('a contract is told from a resource; only the chosen metric stands beside it and in its bubble', async () => {
  const commitment = summary({ billingObjectKind: 'commitment', alias: 'Plan', serviceName: 'Compute' });
  const { container } = show({
    bill: abill('2024-03', []),
    metric: 'invoice',
    answer: { ...light, summaries: [commitment] },
  });
  await screen.findByText('Plan');
  // The text is compared as a whole, so a second amount or a stray label would fail. The fixture's
  // invoice amount is 150 where its payment is 100, which tells the two metrics apart.
  expect(container.textContent).toBe('Top 5 billing objects2024-03Plan$150.00Subscription contract · Compute');
  // Focus opens the bubble as the keyboard would; the focusable element is the row around the
  // name.
  fireEvent.focus(screen.getByText('Plan').closest('[tabindex]')!);
  expect((await screen.findByRole('tooltip')).textContent).toMatch(/Current period\$150\.00/);
});

// The first engine sends a list but no flag, the second confirms the short list but not the
// left-out count. The third case asks for the full list, where a null list can't be taken for an
// empty one, and with no message in the answer the fallback text shows.
test.each<Given & { case: string; shows: string }>([
  {
    case: 'an engine without short lists',
    bill: abill('2024-03', []),
    answer: {},
    shows: 'QAN does not support lightweight resource summaries. Please update QAN.',
  },
  {
    case: 'an engine that counts',
    bill: abill('2024-03', []),
    answer: { summaryOnly: true },
    shows: 'QAN does not support resource TOP without counting. Please update QAN.',
  },
  {
    case: 'no list',
    bill: ksyun,
    until: '2024-05',
    answer: { summaries: null },
    shows: 'Resource summary request failed',
  },
])('$case shows as a failure', async ({ shows, ...given }) => {
  show(given);
  expect(await screen.findByText(shows)).toBeTruthy();
});

// The flag `summaryOnly` in the answer makes the difference: with it a null list is an empty
// result, not a failure.
test('a short list that an engine leaves out holds nothing', async () => {
  show({ bill: abill('2024-03', []), answer: { ...light, summaries: null } });
  expect(await screen.findByText('No costs to show')).toBeTruthy();
});

// Each case is stopped by a different condition. The first bill has the value `prod`, so just
// `hasResourceBill` holds the read back; in the second case the tag has no value left.
test.each<Given & { case: string; shows: RegExp }>([
  {
    case: 'bills without resources',
    bill: bills[0]!,
    hasResourceBill: false,
    groupBy: 'vtag::env',
    shows: /^Top 5 billing objects · Assigned only2024-01This account’s data source/,
  },
  { case: 'a tag that nothing carries', bill: bills[1]!, groupBy: 'tag::team', shows: /No costs to show$/ },
])('nothing is asked for $case', async ({ shows, ...given }) => {
  const { container, requests } = show(given);
  await waitFor(() => expect(container.textContent).toMatch(shows));
  // The text alone wouldn't prove it, as an empty answer from the engine could look the same.
  expect(requests).toEqual([]);
});
