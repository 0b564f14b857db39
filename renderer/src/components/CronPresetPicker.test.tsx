import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { i18n } from '../config/i18n.ts';
import { CronPresetPicker } from './CronPresetPicker.tsx';
import { cronPresetLabel } from './cronPresetLabel.ts';

beforeEach(() => i18n.changeLanguage('en'));

function Owner() {
  const [spec, setSpec] = useState('30 8 * * *');
  return <CronPresetPicker spec={spec} onChange={setSpec} />;
}

test('a daily schedule becomes monthly and daily again', async () => {
  const user = userEvent.setup();
  const choose = async (name: string, option: string) => {
    await user.click(screen.getByRole('combobox', { name }));
    await user.click(await screen.findByRole('option', { name: option }));
  };
  render(<Owner />);
  await choose('Period', 'Monthly');
  expect(screen.getByText('Crontab: 30 8 1 * *')).toBeTruthy();
  await choose('Day', 'Every day');
  await choose('Hour', 'Every hour');
  expect(screen.getByRole('combobox', { name: 'Day' })).toBeTruthy();
  await choose('Day', 'Day 15');
  expect(screen.getByText('Crontab: 30 * 15 * *')).toBeTruthy();
  await choose('Hour', '8:00');
  await choose('Period', 'Daily');
  expect(screen.getByText('Crontab: 30 8 * * *')).toBeTruthy();
  expect(screen.queryByRole('combobox', { name: 'Day' })).toBeNull();
});

test.each([
  ['', 'Daily at 00:00'],
  ['7 * * * *', 'Every hour at :7'],
  ['30 8 15 * *', 'Monthly on day 15 at 08:30'],
])('"%s" reads "%s"', (spec, label) => {
  expect(cronPresetLabel(spec)).toBe(label);
});
