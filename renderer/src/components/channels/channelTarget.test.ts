import { expect, test } from 'vitest';
import type { NotificationChannel } from '#page/api/notificationRecords.ts';
import { toldApart } from './channelTarget.ts';

test('channels of one name say where they lead', () => {
  const mailbox = (id: string, name: string, to: string) =>
    ({ id, name, type: 'Email', url: '', emailProps: { to } }) as NotificationChannel;
  const robot = { id: 'c3', name: 'Finance ', type: 'Slack', url: 'https://chat.test/hook/5e2c71fa' };
  const channels = [
    mailbox('c1', 'Finance', 'finance@here.test'),
    mailbox('c2', 'Finance', 'costs@auditors.test'),
    robot as NotificationChannel,
    mailbox('c4', 'Board', 'board@here.test'),
  ];
  expect(toldApart(channels).map(({ name }) => name)).toEqual([
    'Finance (finance@here.test)',
    'Finance (costs@auditors.test)',
    'Finance  (https://chat.test/…71fa)',
    'Board',
  ]);
});
