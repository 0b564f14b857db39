/*
 * Renders the whole picker and checks it from the outside: the label, the two arrows and what the
 * panel reports. Today is fixed at 20 May 2025, and every expected key, disabled button and text
 * about a running period depends on that date. `show` supplies the three buttons and a mock in
 * place of `onChange`. As the mock doesn't feed a new value back, each click starts from the value
 * first given.
 */
import { fireEvent, render, screen, within } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import { PeriodPicker } from './PeriodPicker.tsx';

beforeEach(async () => {
  // Months count from 0 here, so 4 is May. Just `Date` is faked; timers keep running as usual.
  vi.useFakeTimers({ now: new Date(2025, 4, 20), toFake: ['Date'] });
  // The language is shared by all tests, and one group below changes it.
  await i18n.changeLanguage('en');
});
afterEach(() => {
  vi.useRealTimers();
});

/**
 * The search stays inside this render's container, so a test can call this several times. While
 * the panel is closed, the first three buttons are back, label and forward.
 */
function show(value: string, compare = false) {
  const onChange = vi.fn();
  const { container } = render(<PeriodPicker value={value} onChange={onChange} compare={compare} />);
  const [back, label, forward] = within(container).getAllByRole('button') as HTMLButtonElement[];
  return { onChange, back: back!, label: label!, forward: forward! };
}

// `null` stands for an arrow that does nothing. A range steps by its own length: 2024-12-20 to
// 2025-01-10 is 22 days, and so are both neighbours. The last two cases mark the limit: a next
// range that ends today is offered, one that ends on 05-30 isn't.
test.each([
  { value: '2025-05', name: 'May 2025', back: '2025-04', forward: null },
  { value: '2025-05-19', name: 'May 19', back: '2025-05-18', forward: '2025-05-20' },
  { value: '2024-12-31', name: 'Dec 31, 2024', back: '2024-12-30', forward: '2025-01-01' },
  { value: '2025-W20', name: '5/12 – 5/18 · Week 20', back: '2025-W19', forward: '2025-W21' },
  { value: 'last-30d', name: 'Last 30 days', back: null, forward: null },
  {
    value: '2024-12-20~2025-01-10',
    name: 'Dec 20, 2024\u2009–\u2009Jan 10, 2025',
    back: '2024-11-28~2024-12-19',
    forward: '2025-01-11~2025-02-01',
  },
  {
    value: '2025-05-01~2025-05-10',
    name: '5/1 ~ 5/10',
    back: '2025-04-21~2025-04-30',
    forward: '2025-05-11~2025-05-20',
  },
  { value: '2025-05-11~2025-05-20', name: '5/11 ~ 5/20', back: '2025-05-01~2025-05-10', forward: null },
])('$value is "$name" and steps back to $back, forward to $forward', ({ value, name, back, forward }) => {
  const picker = show(value);
  expect(picker.label.textContent).toBe(name);
  fireEvent.click(picker.back);
  fireEvent.click(picker.forward);
  // Both clicks end up in one list, back first; the filter drops the arrows expected to stay
  // silent.
  expect(picker.onChange.mock.calls.flat()).toEqual([back, forward].filter(Boolean));
});

test.each([
  { language: 'fr', month: 'octobre 2025', week: '6–12 oct. · Semaine 41', range: '3 oct. ~ 5 nov.' },
  { language: 'ja', month: '2025年10月', week: '10/6 – 10/12 · 第 41 週', range: '10/3 ~ 11/5' },
  {
    language: 'vi',
    month: 'tháng 10 năm 2025',
    week: '6\u2009–\u200912 thg 10 · Tuần 41',
    range: '3 thg 10 ~ 5 thg 11',
  },
])('in $language a period reads as people write it', async ({ language, month, week, range }) => {
  await i18n.changeLanguage(language);
  expect(show('2025-10').label.textContent).toBe(month);
  expect(show('2025-W41').label.textContent).toBe(week);
  expect(show('2025-10-03~2025-11-05').label.textContent).toBe(range);
});

test('a custom range of a whole month is that month, and nothing after today can be chosen', () => {
  const { onChange, label } = show('2025-04-01~2025-04-30');
  // The range is the month already.
  expect(label.textContent).toBe('April 2025');
  fireEvent.click(label);
  expect(screen.getByText('30 days · By day')).toBeDefined();
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Jun' }).disabled).toBe(true);
  fireEvent.click(screen.getByRole('button', { name: 'Day' }));
  // The picker outside has a button named "Next period" too, so the search is limited to the
  // popover.
  const panel = within(document.querySelector<HTMLElement>('[data-popover-content]')!);
  fireEvent.click(panel.getByRole('button', { name: 'Next period' }));
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'May 21' }).disabled).toBe(true);

  // The form starts with 04-01 to 04-30. Applying it unchanged must report the month's key, not
  // the range.
  fireEvent.click(screen.getByRole('button', { name: 'Custom dates…' }));
  fireEvent.click(screen.getByRole('button', { name: 'OK' }));
  expect(onChange).toHaveBeenCalledWith('2025-04');
});

// On 20 May the second quarter isn't over, so its text names no other period, just its full
// length: 30 + 31 + 30 = 91 days.
test.each([
  { value: '2025-05', says: 'Compared with April 2025 · Year on year: May 2024 · By day' },
  // It still runs: nothing stands beside it.
  { value: '2025-Q2', says: '91 days · By month' },
])('a view that compares says with what: "$says"', ({ value, says }) => {
  fireEvent.click(show(value, true).label);
  expect(screen.getByText(says)).toBeDefined();
});
