import { QueryClientProvider } from '@tanstack/react-query';
import { act, fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import type { ApiRequest } from '#bridge/api.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { type EmailProps, emptyEmailProps, type NotificationChannel } from '#page/api/notificationRecords.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { unstored } from '#page/api/unstored.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { NotificationsPage } from './NotificationsPage.tsx';

const W = '/v1/qan/notification/webhook';
const own = { useSystemSmpt: false, smtpHost: 'mail.test', smtpPort: 25, smtpUsername: 'u', smtpPassword: ' p ' };
const stored: NotificationChannel[] = [
  {
    id: 'w1',
    type: 'DingTalk',
    name: 'Ops',
    desc: 'kept',
    language: 'zh',
    url: 'https://robot.test/send?token=hidden-part-9c4e',
    secret: 's3',
    enabled: true,
    notify: false,
    emailProps: emptyEmailProps(),
  },
  {
    id: 'w2',
    type: 'Email',
    name: 'Finance',
    enabled: true,
    emailProps: { ...emptyEmailProps(), ...own, to: 'a@test', cc: ['c@test'] },
  },
];

let channels: NotificationChannel[];

/** Answers reads with the channels as they are now; writes as told. */
function engine(write: (request: ApiRequest) => object | Promise<object> = () => ({})) {
  const fake = fakeEngine(request => {
    if (request.method !== 'GET') return write(request);
    return success(request.path === W ? { webhookList: channels } : { smtp: { enabled: true, host: 'system.test' } });
  });
  const testWebhook = vi.fn(async () => ({ ok: true }));
  Object.assign(window.qan, { notification: { testWebhook } });
  return { ...fake, testWebhook, writes: () => fake.requests.filter(({ method }) => method !== 'GET') };
}

beforeEach(async () => {
  vi.spyOn(Element.prototype, 'clientWidth', 'get').mockReturnValue(1200);
  queryClient.clear();
  unstored.clear();
  channels = structuredClone(stored);
  await i18n.changeLanguage('en');
});

const open = () =>
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <MemoryRouter>
          <NotificationsPage />
        </MemoryRouter>
      </ToastProvider>
    </QueryClientProvider>,
  );
const rowOf = async (name: string) => (await screen.findByText(name)).closest('tr')!;
const dialog = () => within(screen.getByRole('dialog'));
const type = (label: RegExp | string, value: string) =>
  fireEvent.change(dialog().getByLabelText(label), { target: { value } });
const save = () => dialog().getByRole<HTMLButtonElement>('button', { name: /^(Save|Create)$/ });

test('an editor saves what changed, with the alerts switch as it stands by now', async () => {
  const { writes } = engine();
  open();
  fireEvent.click(await rowOf('Ops'));
  type(/^Name/, 'Opsy');
  expect(save().disabled).toBe(false);
  type(/^Name/, 'Ops');
  expect(save().disabled).toBe(true);

  type(/^Name/, ' On call ');
  type('Signing secret', 's4');
  channels[0]!.notify = true;
  await act(() => queryClient.invalidateQueries());
  expect(dialog().getByLabelText<HTMLInputElement>(/^Name/).value).toBe(' On call ');
  fireEvent.click(save());
  await screen.findByText('Updated');
  const { enabled: _, id, ...fields } = stored[0]!;
  expect(writes()).toMatchObject([
    { method: 'POST', path: `${W}/${id}`, body: { ...fields, name: 'On call', secret: 's4', notify: true } },
  ]);
  expect(screen.queryByRole('dialog')).toBeNull();
});

test('a mailbox that moves to the system mail server leaves nothing of its own one behind', async () => {
  const answer = Promise.withResolvers<object>();
  const { writes } = engine(() => answer.promise);
  open();
  fireEvent.click(await rowOf('Finance'));
  type('Cc', ' c@test \n\n d@test');
  fireEvent.click(dialog().getByRole('switch'));
  fireEvent.click(save());
  // Nobody loses what may yet be refused.
  await dialog().findByText('Saving…');
  fireEvent.keyDown(screen.getByRole('dialog'), { key: 'Escape' });
  answer.resolve({ status: 500, data: { error: { message: 'No disk' } } });
  expect(await dialog().findByText('No disk')).toBeTruthy();
  const sent = { ...emptyEmailProps(), to: 'a@test', cc: ['c@test', 'd@test'] };
  expect((writes()[0]!.body as NotificationChannel).emailProps).toEqual(sent);
  expect(dialog().getByLabelText<HTMLTextAreaElement>('Cc').value).toBe(' c@test \n\n d@test');
});

test('a mailbox keeps its own mail server where an engine leaves out that it has one', async () => {
  const { useSystemSmpt: _, ...emailProps } = stored[1]!.emailProps!;
  channels = [{ ...stored[1]!, emailProps: emailProps as EmailProps }];
  const { writes } = engine();
  open();
  fireEvent.click(await rowOf('Finance'));
  type(/^Name/, 'Finances');
  fireEvent.click(save());
  await waitFor(() => expect(writes()).toHaveLength(1));
  expect((writes()[0]!.body as NotificationChannel).emailProps).toEqual(stored[1]!.emailProps);
});

test('a robot is found by the part of its address that the list hides, and is tested without the engine', async () => {
  const { writes, testWebhook } = engine();
  open();
  const robot = within(await rowOf('Ops'));
  expect(robot.getByText('https://robot.test/…9c4e')).toBeTruthy();
  fireEvent.change(screen.getByRole('textbox'), { target: { value: ' HIDDEN-part ' } });
  await waitFor(() => expect(screen.queryByText('Finance')).toBeNull());
  fireEvent.click(robot.getByRole('button', { name: 'Test' }));
  await screen.findByText(/^Test message sent/);
  expect(testWebhook).toHaveBeenCalledWith(
    expect.objectContaining({ type: 'DingTalk', url: stored[0]!.url, secret: 's3', title: 'Tesvo test message' }),
  );
  expect(writes()).toEqual([]);

  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'email' } });
  const mailbox = within(await rowOf('Finance'));
  expect(mailbox.getByRole<HTMLButtonElement>('button', { name: 'Test' }).disabled).toBe(true);
});

test('both switches of a channel stay locked until the list tells the new state', async () => {
  let finish = () => {};
  const { calls } = engine(async () => {
    await new Promise<void>(resolve => (finish = resolve));
    channels[0]!.enabled = false;
    return {};
  });
  open();
  const [alerts, enabled] = within(await rowOf('Ops')).getAllByRole<HTMLButtonElement>('switch');
  const [other] = within(await rowOf('Finance')).getAllByRole<HTMLButtonElement>('switch');
  fireEvent.click(enabled!);
  await waitFor(() => expect(calls()).toContain(`POST ${W}/w1/disable`));
  expect([alerts!.disabled, enabled!.disabled, other!.disabled]).toEqual([true, true, false]);
  expect(enabled!.ariaChecked).toBe('true');
  finish();
  await waitFor(() => expect(enabled!.disabled).toBe(false));
  expect(enabled!.ariaChecked).toBe('false');
});

test('a deletion that fails says so where it was asked for', async () => {
  engine(() => ({ status: 409, data: { error: { message: 'Still in use' } } }));
  open();
  fireEvent.click(within(await rowOf('Ops')).getByRole('button', { name: 'Delete' }));
  fireEvent.click(dialog().getByRole('button', { name: 'Delete' }));
  expect(await dialog().findByText('Still in use')).toBeTruthy();
  fireEvent.click(dialog().getByRole('button', { name: 'Cancel' }));
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
});
