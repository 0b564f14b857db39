/*
 * Drives the whole page against a fake engine and reads what a user would see. The feed's answer
 * differs from test to test: good, failing, empty, or absent as on an engine that doesn't know it,
 * in which case the history view takes over. The last test leaves the page out and renders the two
 * text components directly with hostile markup. Query cache and language are shared by all tests,
 * so they are set up before them.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { act, cleanup, render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { MemoryRouter } from 'react-router';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import type { ApiResponse } from '#bridge/api.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import { IncidentMarkdown } from './feed/IncidentMarkdown.tsx';
import { EventText } from './history/EventText.tsx';
import { ToolsPage } from './ToolsPage.tsx';

beforeAll(() => i18n.changeLanguage('en'));
// The page is unmounted before the cache is emptied, and the cache must be emptied because the one
// client is shared: otherwise an answer from one test could show up in the next.
beforeEach(() => {
  cleanup();
  queryClient.clear();
});

/**
 * Renders the page and returns the engine, whose `calls` lists the requests made. `feed` is a
 * function because it is asked anew for each request, which lets a test change the answer while
 * the page is open.
 */
function openTools(feed: () => Partial<ApiResponse>) {
  const day = { date: '2026-03-01', hasEvent: true, eventMarkdown: 'Disks were slow' };
  const history = {
    summary: { byDate: [day] },
    byService: [{ serviceName: 'Disks', serviceCode: 'd', byDate: [day] }],
  };
  // Only the feed's path gets the test's answer; any other request succeeds with the history.
  const engine = fakeEngine(({ path }) => (path.startsWith('/v1/qan/status/web') ? feed() : success(history)));
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <ToolsPage />
      </MemoryRouter>
    </QueryClientProvider>,
  );
  return engine;
}

/**
 * Counted back from the real clock, since the page decides by the current time what is recent.
 */
const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString();
const cloud = (id: string, name: string, group: string, incidents: object[]) => ({
  id,
  name,
  group,
  ok: true,
  history: true,
  incidents,
});
/**
 * Six, two more than a closed row shows.
 */
const services = ['s1', 's2', 's3', 's4', 's5', 's6'];
const feed = {
  updatedAt: hoursAgo(0),
  days: 3,
  clouds: [
    cloud('aws', 'AWS', 'global', [
      { id: '1', title: 'Over', severity: 'outage', start: hoursAgo(2), end: hoursAgo(1) },
      { id: '2', title: 'Still on', severity: 'degraded', start: hoursAgo(30), services, regions: ['r1'] },
    ]),
    cloud('alibaba', 'Alibaba Cloud', 'china', [
      { id: '1', title: 'Last', severity: 'info', start: hoursAgo(40), end: hoursAgo(39) },
    ]),
  ],
};
const titles = () => screen.queryAllByText(/^(Over|Still on|Last)$/).map(({ textContent }) => textContent);

test('what goes on stands first, and a chosen cloud shows its incidents alone until its group is left', async () => {
  const user = userEvent.setup();
  const { calls } = openTools(() => success(feed));
  const aws = await screen.findByRole('button', { name: /^AWS.*Today/ });
  // The exact list also proves that the history isn't asked for while the feed answers.
  expect(calls()).toEqual(['GET /v1/qan/status/web?lang=en']);
  // "Still on" began 30 hours ago and "Over" only 2, yet it leads because it has no end. "Last"
  // began 40 hours ago and has ended.
  expect(titles()).toEqual(['Still on', 'Over', 'Last']);

  await user.click(aws);
  expect(titles()).toEqual(['Still on', 'Over']);
  screen.getByRole('heading', { name: 'AWS · Incidents' });
  const incident = screen.getByRole('button', { name: /Still on/ });
  // Four of the six services are in the closed row, so s5 appears only once it is unfolded.
  within(incident).getByText('+2 services');
  expect(screen.queryByText('s5')).toBeNull();
  await user.click(incident);
  screen.getByText('s5');
  screen.getByText('No updates published.');

  // Changing the group drops the chosen cloud, so going back to all clouds lists three incidents
  // and not the two of AWS.
  await user.click(screen.getByRole('radio', { name: 'China' }));
  expect(titles()).toEqual(['Last']);
  await user.click(screen.getByRole('radio', { name: 'All clouds' }));
  expect(titles()).toHaveLength(3);
});

// An HTTP failure and a refusal in the answer's code both count as failures; code 0 without data
// is a success that has nothing to show yet.
test.each([
  { case: 'out of reach', answer: { status: 503, data: {} }, shows: 'Failed to load data' },
  { case: 'refused', answer: { data: { code: 7, error: { message: 'no' } } }, shows: 'Failed to load data' },
  { case: 'not collected yet', answer: { data: { code: 0 } }, shows: "Status data hasn't synced yet" },
])('a feed that is $case says so', async ({ answer, shows }) => {
  openTools(() => answer);
  await screen.findByText(shows);
});

test('a feed that can’t be refreshed doesn’t pass for today’s', async () => {
  let broken = false;
  openTools(() => (broken ? { status: 500 } : success(feed)));
  await screen.findByRole('button', { name: /^AWS.*Today/ });
  broken = true;
  // The first answer is in the query cache when this refetch fails, and its incidents must
  // disappear all the same.
  await act(() => queryClient.invalidateQueries({ queryKey: ['statusWeb'] }));
  await screen.findByText('Failed to load data');
  expect(titles()).toEqual([]);
});

test('an engine without the feed shows one provider’s history, whose event days open', async () => {
  const user = userEvent.setup();
  let status = 404;
  const { calls } = openTools(() => ({ status }));
  await user.click(await screen.findByRole('button', { name: /2026-03-01/ }));
  expect((await screen.findByRole('dialog', { name: 'Event details' })).textContent).toContain('Disks were slow');
  await user.keyboard('{Escape}');
  await user.click(screen.getByRole('radio', { name: /Huawei/ }));
  expect(calls()).toContain('GET /v1/qan/status/sum?provider=HuaweiCloud');
  status = 500;
  await act(() => queryClient.invalidateQueries({ queryKey: ['statusWeb'] }));
  // One request got the 404 and one the 500. The history stays on screen after the second, so a
  // passing failure doesn't replace it with an error.
  expect(calls().filter(call => call.includes('/status/web'))).toHaveLength(2);
  screen.getByRole('radio', { name: /Huawei/ });
});

test('the providers’ texts can run nothing and lead nowhere but outside', () => {
  const text = `<b onclick="steal()">bold</b> <script>steal()</script> [js](javascript:steal) [page](/settings)\n
[out](https://status.example/) <a href="javascript:steal()">raw</a> <img src="x" onerror="steal()" alt="">`;
  // This component renders HTML, so the bold element survives but loses its handler. Of the four
  // links only the outside one keeps an `href`, and it opens in a new tab.
  const event = render(<EventText md={text} />).container;
  expect(event.querySelector('b, strong')?.outerHTML).toBe('<b>bold</b>');
  expect(event.innerHTML).not.toMatch(/script|steal|onerror|settings/);
  expect(event.querySelectorAll('a[href]')).toHaveLength(1);
  expect(event.querySelector('a[href]')?.outerHTML).toMatch(/https:\/\/status\.example\/.*_blank.*noopener noreferrer/);

  // Here HTML isn't rendered at all: the same tags come out as readable text, which is why the
  // script's source is expected in the text content.
  const update = render(<IncidentMarkdown text={text} />).container;
  expect(update.querySelector('b, script, img')).toBeNull();
  expect(update.textContent).toContain('<script>steal()</script>');
  expect([...update.querySelectorAll('a')].map(link => link.getAttribute('href'))).not.toContain('javascript:steal');
});
