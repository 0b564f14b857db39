/*
 * Runs the virtual tags page against a fake engine and checks two things: that failed requests
 * aren't shown as empty results, and which month the resources of an account are asked for. `open`
 * renders the page at an address whose query sets key, view and month. The months are read from
 * the recorded requests, not from the screen.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { today } from '#common/period.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { VTagsPage } from './VTagsPage.tsx';

vi.mock('#page/app/context/AuthContext.tsx', () => ({ useAuth: () => ({ user: null }) }));

beforeEach(async () => {
  // The client is shared by the whole module; answers cached by one test would spare the next its
  // requests.
  queryClient.clear();
  // Buttons are looked up by their English names below.
  await i18n.changeLanguage('en');
});

const open = (address = '/') =>
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <MemoryRouter initialEntries={[address]}>
          <VTagsPage />
        </MemoryRouter>
      </ToastProvider>
    </QueryClientProvider>,
  );

test('what could not be read is neither taken for empty nor for unused', async () => {
  // Read at every request, so removing a path repairs it in the middle of the test.
  const broken = new Set(['/v1/qan/vt', '/v1/qan/vt/mapping/groups']);
  const answers: Record<string, object> = {
    '/v1/qan/vt': { list: [{ keyId: 'k1', key: 'Team', values: [{ id: 'v1', value: 'Shop' }] }] },
    '/v1/qan/vt/mapping/groups': { list: [{ keyId: 'k1', valId: 'v1', accountId: 'a1' }] },
  };
  fakeEngine(({ path }) => {
    if (broken.has(path)) throw new Error('The engine is busy');
    return success(answers[path] ?? {});
  });
  open();
  const retry = await screen.findByRole('button', { name: 'Retry' });
  // A failed list must offer a retry, not claim that there are no tags.
  expect(screen.queryByText('No virtual tags yet')).toBeNull();
  // The groups still fail, which leaves the tags readable but their use unknown.
  broken.delete('/v1/qan/vt');
  fireEvent.click(retry);

  const remove = await screen.findByRole('button', { name: 'Delete Shop' });
  fireEvent.click(remove);
  // Several elements may carry the message, and `findByText` would fail on more than one.
  await screen.findAllByText('The engine is busy');
  expect(screen.queryByText('Unused')).toBeNull();
  // No confirmation may open while it is unknown who uses the value.
  expect(screen.queryByRole('dialog')).toBeNull();

  broken.clear();
  fireEvent.click(remove);
  // The one group of `v1` names a single account, hence 1.
  expect((await screen.findByRole('dialog')).textContent).toContain('1 accounts use it');
});

/** An account whose resources are listed month by month. Tells of which one they were asked last. */
function listByResource() {
  const ext = { vtagKeyMode: { k1: 'resource' } };
  const answers: Record<string, object> = {
    '/v1/qan/vt': { list: [{ keyId: 'k1', key: 'Team', values: [] }] },
    '/v1/qan/prov/account': { accountList: [{ id: 'a1', name: 'Web', type: 'aws', ext }] },
  };
  const { requests } = fakeEngine(({ path }) => success(answers[path] ?? {}));
  // Undefined until the first such request is made, so callers wait for it with `waitFor`.
  return () => {
    const rows = requests.filter(({ path }) => path.endsWith('/vt/resource/raw'));
    return (rows.at(-1)?.body as { month: string } | undefined)?.month;
  };
}

test('the month of the coverage trend from which an account was opened holds for no other look', async () => {
  const listed = listByResource();
  open('/?key=k1&view=account&account=a1&unitMonth=2024-03');
  await waitFor(() => expect(listed()).toBe('2024-03'));
  // Leaves the account for the key and then opens assigning: the `unitMonth` of the address must
  // not come along.
  fireEvent.click(screen.getAllByTitle('Team')[0]!);
  fireEvent.click(await screen.findByRole('button', { name: 'Assign' }));
  await waitFor(() => expect(listed()).toBe(today().slice(0, 7)));
});

test('resources of the running month give way to those of the next one, also after a look at an earlier month', async () => {
  // Only `Date` is faked, so the timers behind `waitFor` keep running. Months count from 0: 10 is
  // November.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 10, 20) });
  // Restores the clock even if an expectation fails.
  onTestFinished(() => void vi.useRealTimers());
  const listed = listByResource();
  open('/?key=k1&view=account&account=a1&month=2026-10');
  fireEvent.click(await screen.findByRole('button', { name: /Oct 2026/ }));
  // Must mean the running month, whichever that is, and not fix November.
  fireEvent.click(await screen.findByRole('button', { name: 'This month' }));
  await waitFor(() => expect(listed()).toBe('2026-11'));
  vi.setSystemTime(new Date(2026, 11, 3));
  // Moving the clock notifies nobody; this click has nothing to do with months but lets the page
  // notice the new date.
  fireEvent.click(screen.getByRole('button', { name: 'Collapse keys' }));
  await waitFor(() => expect(listed()).toBe('2026-12'));
});
