/*
 * Tests the teams panel through what is on the screen, against a fake engine that answers from
 * variables of each test. Several tests change those variables midway and then cause another read,
 * by a change in the panel or by invalidating the queries, to see what stays and what is told. The
 * query client is one instance for all the tests, so it is emptied before each.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, expect, test, vi } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { TeamsPanel } from './TeamsPanel.tsx';

beforeEach(async () => {
  // Teams cached by one test would otherwise show up in the next.
  queryClient.clear();
  // The tests look up labels and texts by their English wording.
  await i18n.changeLanguage('en');
});

/**
 * Each test sets up its fakeEngine first, because the panel begins to read as soon as it is
 * rendered.
 */
function open(onDetailChange?: () => void) {
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <TeamsPanel onDetailChange={onDetailChange} />
      </ToastProvider>
    </QueryClientProvider>,
  );
}

test('a new team opens, its name reaches the breadcrumb, and an edit that was left is there again', async () => {
  // The engine's store for this test: POST adds to it, PUT overwrites its first team.
  const teams: { rbacTeamId: string; teamName: string; teamDesc: string }[] = [];
  const { requests } = fakeEngine(({ method, path, body }) => {
    if (method === 'POST') teams.push({ rbacTeamId: 't1', ...(body as { teamName: string; teamDesc: string }) });
    if (method === 'PUT') Object.assign(teams[0]!, body);
    // Copies are handed out, so that a later PUT changes the store alone and not the objects that
    // the panel was given before.
    return success(
      path.endsWith('/teams') && method === 'GET' ? { rbacTeamSummaries: [...teams] } : { rbacTeam: { ...teams[0] } },
    );
  });
  const onDetailChange = vi.fn();
  open(onDetailChange);
  await screen.findByText('No teams yet.');
  const name = screen.getByLabelText('Team name');
  fireEvent.change(name, { target: { value: '  ' } });
  // Submits the form directly, since the button is disabled for a blank name; this reaches the
  // check in the submit handler.
  fireEvent.submit(name.closest('form')!);
  fireEvent.change(name, { target: { value: ' Finance ' } });
  fireEvent.change(screen.getByLabelText('Description (optional)'), { target: { value: ' ' } });
  fireEvent.click(screen.getByRole('button', { name: 'Create' }));

  await screen.findByRole('heading', { name: 'Finance' });
  // The reported name comes from the list of teams, not from the opened team, so it arrives only
  // when the list has been read again.
  await vi.waitFor(() => expect(onDetailChange).toHaveBeenLastCalledWith({ label: 'Finance' }));
  const writes = () => requests.filter(({ method }) => method !== 'GET').map(({ body }) => body);
  // One write in all: the blank name sent nothing, and ' Finance ' and ' ' arrived trimmed.
  expect(writes()).toEqual([{ teamName: 'Finance', teamDesc: '' }]);

  fireEvent.click(screen.getByRole('button', { name: 'Edit team' }));
  fireEvent.change(screen.getByLabelText('Team name'), { target: { value: 'Controlling' } });
  // Nothing has been saved yet; the next edit must still find 'Controlling' in the field.
  fireEvent.click(screen.getByTitle('Close'));
  fireEvent.click(screen.getByRole('button', { name: 'Edit team' }));
  expect(screen.getByLabelText('Team name')).toHaveProperty('value', 'Controlling');
  fireEvent.click(screen.getByRole('button', { name: 'Save' }));
  await screen.findByRole('heading', { name: 'Controlling' });
  // The heading comes from the read of the team and this label from the list, so together they
  // show that both were read anew after the save.
  await vi.waitFor(() => expect(onDetailChange).toHaveBeenLastCalledWith({ label: 'Controlling' }));
});

test('a new team’s name stands still while it is created, and can be corrected once it is refused', async () => {
  // Holds back the answer to the POST, so that the form can be looked at while the creation is
  // running.
  const answer = Promise.withResolvers<void>();
  fakeEngine(async ({ method }) => {
    if (method === 'GET') return success({ rbacTeamSummaries: [] });
    await answer.promise;
    return { status: 409, data: { code: 1, error: { message: 'There is one already' } } };
  });
  open();
  const name = await screen.findByLabelText<HTMLInputElement>('Team name');
  await userEvent.type(name, 'Finanse{Enter}');
  await vi.waitFor(() => expect(name.readOnly).toBe(true));
  // Typed into a read-only field, this must leave the text as it is.
  await userEvent.type(name, ' 2');
  expect(name.value).toBe('Finanse');
  answer.resolve();
  await screen.findByText('There is one already');
  // Two deletions make 'Finan' of 'Finanse', and 'ce' completes 'Finance'.
  await userEvent.type(name, '{Backspace}{Backspace}ce');
  expect(name.value).toBe('Finance');
});

test('a team that can not be read again after a change says so above what it showed', async () => {
  let isDown = false;
  fakeEngine(({ method, path }) => {
    // The removal itself still succeeds; only the reads after it fail.
    if (method === 'DELETE') isDown = true;
    else if (isDown) return { status: 500, data: { code: 1, error: { message: 'The engine restarts' } } };
    const team = { rbacTeamId: 't1', teamName: 'Finance', memberCount: 1, accessCount: 0 };
    const members = [{ rbacUserId: 'r1', userEmail: 'mei@x.io' }];
    return success(path.endsWith('/teams') ? { rbacTeamSummaries: [team] } : { rbacTeam: { ...team, members } });
  });
  open();
  fireEvent.click(await screen.findByTitle('Detail'));
  fireEvent.click(await screen.findByRole('button', { name: 'Remove member mei@x.io' }));
  await screen.findByText('The engine restarts');
  // The member is still listed, because the data of the last good read stays on the screen.
  expect(screen.getByText('mei@x.io')).not.toBeNull();
});

test('the list of teams stays when it can not be read again', async () => {
  let isDown = false;
  fakeEngine(() =>
    isDown
      ? { status: 500, data: { code: 1, error: { message: 'The engine restarts' } } }
      : success({ rbacTeamSummaries: [{ rbacTeamId: 't1', teamName: 'Finance', memberCount: 1, accessCount: 0 }] }),
  );
  open();
  await screen.findByText('Finance');
  isDown = true;
  // Without throwOnError this resolves even though the read fails, so the test goes on to look for
  // the message.
  await queryClient.invalidateQueries();
  await screen.findByText('The engine restarts');
  expect(screen.getByText('Finance')).not.toBeNull();
});

test('a team without members has none, also where the engine leaves out a 0', async () => {
  // Both counts are missing from the answer, and the badge must show 0 for each.
  fakeEngine(() => success({ rbacTeamSummaries: [{ rbacTeamId: 't1', teamName: 'Finance' }] }));
  open();
  await screen.findByText('Members 0 · Team shares 0');
});

test('a team that a colleague deletes while it is open says so', async () => {
  const team = { rbacTeamId: 't1', teamName: 'Finance', memberCount: 0, accessCount: 0 };
  const teams = [team];
  fakeEngine(({ path }) => {
    if (path.endsWith('/teams')) return success({ rbacTeamSummaries: [...teams] });
    return teams.length ? success({ rbacTeam: team }) : { status: 404, data: { code: 1, error: { message: 'Gone' } } };
  });
  open();
  fireEvent.click(await screen.findByTitle('Detail'));
  await screen.findByRole('heading', { name: 'Finance' });
  // From here on the list is empty and the read of the team answers 404.
  teams.pop();
  await queryClient.invalidateQueries();
  // The expected text is the panel's wording, not the 'Gone' of the answer.
  expect(await screen.findByText('This was changed or deleted in the meantime')).toBeTruthy();
});
