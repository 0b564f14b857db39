/*
 * Renders the sharing page inside its providers, against a fake engine and a fake workspace
 * bridge, and checks what the user sees. The helper open sets up the bridge, renders, and hands
 * back the engine so that a test can look at its calls. The query client and the language are
 * shared between tests, so both are reset before each one. Workspace and data arrive
 * asynchronously, hence the waits with findBy before the first assertions.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ShellBreadcrumbProvider } from '#page/app/context/Breadcrumbs.tsx';
import { ShellBreadcrumbHeader } from '#page/app/context/ShellBreadcrumbHeader.tsx';
import { WorkspaceProvider } from '#page/app/context/WorkspaceContext.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { SharingPage } from './SharingPage.tsx';

beforeEach(async () => {
  // The client is a module-wide object: answers cached by one test could otherwise be served to
  // the next.
  queryClient.clear();
  await i18n.changeLanguage('en');
});

function open(type: 'local' | 'remote' | 'shared', answers: Record<string, object> = {}) {
  // Answers are keyed by the path after /v1/qan/, such as shared/targets; a path without an entry
  // succeeds with an empty object, so a test names just what it needs.
  const engine = fakeEngine(({ path }) => success(answers[path.replace('/v1/qan/', '')] ?? {}));
  const workspace = {
    list: async () => [{ id: 'w', name: 'Larkfield', type }],
    getActive: async () => 'w',
    getLastUsed: async () => 'w',
    sessions: async () => ['w'],
    onChanged: () => () => undefined,
  };
  // The bridge has to be in place before render, since the providers may read it as soon as they
  // mount.
  Object.assign(window.qan, { workspace });
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <MemoryRouter>
          <WorkspaceProvider>
            <ShellBreadcrumbProvider>
              <ShellBreadcrumbHeader />
              <SharingPage />
            </ShellBreadcrumbProvider>
          </WorkspaceProvider>
        </MemoryRouter>
      </ToastProvider>
    </QueryClientProvider>,
  );
  return engine;
}

const from = { adminName: 'Ines', adminEmail: 'ines@example.com' };

test('a local workspace has nobody to share with, and its engine isn’t asked', async () => {
  const { calls } = open('local');
  await screen.findByText(/A local workspace is single-user/);
  expect(screen.queryByRole('radio')).toBeNull();
  // Checked after the text has appeared; before that, an empty list of calls would prove nothing.
  expect(calls()).toEqual([]);
});

test('what is shared stands under each way on which it came, with what narrows it', async () => {
  // With an empty name the card has to fall back on the account id, so acc-shop is expected twice
  // in the first card.
  const shop = { accountId: 'acc-shop', accountName: '', accountType: 'AWS', currency: 'USD', ...from };
  const filter = { dimensions: [{ key: 'service', values: ['ECS', 'RDS'] }] };
  const unit = { domainId: 'd', domainName: 'Operations', ...from };
  open('shared', {
    'shared/targets': {
      teamTargetsList: [
        { teamId: 't1', teamName: 'Nobody shares here' },
        {
          teamId: 't2',
          teamName: 'Review',
          sharedAccounts: [{ ...shop, rbacAccessId: 'rta1', attributes: filter }],
          sharedUnits: [{ ...unit, rbacAccessId: 'rta2', id: '', name: '/' }],
        },
        { teamId: 't3', teamName: 'Finance', sharedAccounts: [{ ...shop, rbacAccessId: 'rta3', attributes: {} }] },
      ],
    },
  });
  await screen.findByRole('heading', { name: 'Shared via team · Review' });
  // The first team has neither accounts nor units, so it gets no heading; the other two keep the
  // order of the answer.
  expect(screen.getAllByRole('heading', { level: 2 }).map(({ textContent }) => textContent)).toEqual([
    'Shared via team · Review',
    'Shared via team · Finance',
  ]);
  // Cards in page order: the filtered account, the unit and, under Finance, the same account
  // unfiltered. The unit named / reads as Whole organization under its domain name, and empty
  // attributes give no Filtered button.
  const [narrowed, whole, again] = screen.getAllByRole('article').map(card => within(card));
  expect(narrowed!.getAllByText('acc-shop')).toHaveLength(2);
  expect(whole!.getByRole('heading').textContent).toBe('Operations');
  expect(whole!.getByText('Whole organization')).toBeTruthy();
  expect(again!.queryByRole('button')).toBeNull();
  await userEvent.click(narrowed!.getByRole('button', { name: 'Filtered' }));
  expect(screen.getByRole('dialog').textContent).toContain('serviceECS, RDS');
});

test('an open recipient takes the place of the views; the breadcrumb leads back to the list, or to the start', async () => {
  const mei = { rbacUserId: 'r1', userId: 'u1', userName: 'Mei', userEmail: 'mei@example.com' };
  open('remote', { 'rbac/users': { rbacUsers: [mei] }, 'rbac/users/r1': { rbacUser: mei } });
  const crumbs = () => screen.getByRole('navigation').textContent;
  const openMei = async () => {
    await userEvent.click(await screen.findByRole('button', { name: /^Mei/ }));
    await screen.findByRole('button', { name: 'Remove user' });
    // The texts of the crumbs run together: Data, Data Sharing, Share to users, Mei.
    expect(crumbs()).toBe('DataData SharingShare to usersMei');
    expect(screen.queryByRole('radio')).toBeNull();
  };
  await userEvent.click(await screen.findByRole('radio', { name: 'Share to users' }));
  await openMei();
  // The switch is gone while Mei is open, so this button is the crumb. The second openMei then
  // proves that the list is back.
  await userEvent.click(screen.getByRole('button', { name: 'Share to users' }));
  expect(crumbs()).toBe('DataData SharingShare to users');
  await openMei();
  await userEvent.click(screen.getByRole('button', { name: 'Data Sharing' }));
  // No answer is given for shared/targets, so the view of incoming shares is empty.
  await screen.findByText('Nothing has been shared with you yet.');
  expect(screen.getByRole<HTMLButtonElement>('radio', { name: 'Shared with me' }).ariaChecked).toBe('true');
});
