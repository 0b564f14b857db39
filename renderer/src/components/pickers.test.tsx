/*
 * Drives the pickers as a user would, by clicks and keys, and checks what they report through
 * onChange and where the focus goes. Pickers under a bare mock keep the props they were rendered
 * with; the small Form components hold state instead and print it into an output element, which is
 * read back by its "status" role. Buttons are found by their visible text, so the language has to
 * be English unless a test switches it.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { afterEach, beforeAll, describe, expect, test, vi } from 'vitest';
import { i18n } from '../config/i18n.ts';
import { AccountMultiSelect } from './AccountMultiSelect.tsx';
import { DayPicker } from './DayPicker.tsx';
import { MonthPicker } from './MonthPicker.tsx';
import { MonthRangePicker } from './MonthRangePicker.tsx';
import { MultiSelect } from './MultiSelect.tsx';
import { SearchableSelect } from './SearchableSelect.tsx';
import { Select } from './Select.tsx';

beforeAll(async () => {
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      unobserve() {}
      disconnect() {}
    },
  );
  await i18n.changeLanguage('en');
});
// The calendar tests fake the date and one of them switches to Chinese; either would leak into the
// next test.
afterEach(async () => {
  vi.useRealTimers();
  await i18n.changeLanguage('en');
});

const button = (name: string | RegExp) => screen.getByRole('button', { name });
const click = (name: string | RegExp) => fireEvent.click(button(name));

test('a select shows each value once and can choose the empty one', async () => {
  // Without this, user-event refuses to click where the styles say pointer-events: none.
  const user = userEvent.setup({ pointerEventsCheck: 0 });
  const onChange = vi.fn();
  const options = [
    { value: 'a', label: 'First' },
    { value: '', label: 'None' },
    { value: 'a', label: 'Again' },
  ];
  const { rerender } = render(<Select value="a" onChange={onChange} options={options} />);
  await user.click(screen.getByRole('combobox'));
  // Of two options with the value "a" the first one's label stays and "Again" is dropped.
  expect(screen.getAllByRole('option').map(option => option.textContent)).toEqual(['First', 'None']);
  await user.click(screen.getByRole('option', { name: 'None' }));
  expect(onChange.mock.calls).toEqual([['']]);
  // The empty string is a real value here because an option carries it; undefined and a value that
  // no option has both fall back to the placeholder.
  for (const [value, shown] of [
    ['', 'None'],
    [undefined, 'Select'],
    ['gone', 'Select'],
  ] as const) {
    rerender(<Select value={value} onChange={onChange} options={options} />);
    expect(screen.getByRole('combobox').textContent).toBe(shown);
  }
});

describe('a choice out of a long list', () => {
  const options = ['Shop EU', 'Shop APAC', 'Payments'].map(label => ({
    value: label,
    label,
    searchText: label.toLowerCase(),
  }));

  // The keys go to the search field, which has the focus once the panel is open. " SHOP " matches
  // both shops despite its spaces and capitals; the first arrow leads to "Shop EU", the second to
  // "Shop APAC". Without arrows Enter takes the first match, as with "pay". "eu" finds the value
  // that is chosen already, so nothing is reported.
  test.each([
    { keys: ' SHOP {ArrowDown}{ArrowDown}{Enter}', chosen: ['Shop APAC'] },
    { keys: 'pay{Enter}', chosen: ['Payments'] },
    { keys: 'nothing{Enter}', chosen: [] },
    { keys: 'eu{Enter}', chosen: [] },
  ])('"$keys" over "Shop EU" reports $chosen, and submits no form', async ({ keys, chosen }) => {
    const user = userEvent.setup();
    const [onChange, onSubmit] = [vi.fn(), vi.fn()];
    render(
      <form onSubmit={onSubmit}>
        <SearchableSelect ariaLabel="Account" value="Shop EU" onChange={onChange} options={options} />
      </form>,
    );
    await user.click(button('Account'));
    await user.keyboard(keys);
    expect(onChange.mock.calls.flat()).toEqual(chosen);
    expect(onSubmit).not.toHaveBeenCalled();
    // After a choice the panel has closed, so the next click opens it anew, and the old search
    // must be gone.
    if (!chosen.length) return;
    await user.click(button('Account'));
    expect(screen.getByRole<HTMLInputElement>('textbox').value).toBe('');
  });

  // With no options at all the `none` content is shown even though a search was typed; "No
  // matches" is for a list that has options.
  test.each([
    { offered: [], says: 'Add the first one' },
    { offered: options, says: 'No matches' },
  ])('says "$says" where there is nothing to show', async ({ offered, says }) => {
    const user = userEvent.setup();
    render(
      <SearchableSelect
        ariaLabel="Account"
        value=""
        onChange={vi.fn()}
        options={offered}
        none={<a href="#accounts">Add the first one</a>}
      />,
    );
    await user.click(button('Account'));
    await user.keyboard('nothing');
    expect(screen.getByText(says)).toBeTruthy();
  });
});

test('ticked values keep the order of ticking', () => {
  function Form() {
    const [values, setValues] = useState<string[]>([]);
    const options = ['A', 'B', 'C'].map(value => ({ value, label: value }));
    return (
      <>
        <MultiSelect variant="inline" values={values} onChange={setValues} options={options} />
        <output>{values.join('')}</output>
      </>
    );
  }
  render(<Form />);
  // Ticking appends to the values, whatever the order of the options; unticking A takes it out and
  // leaves C before B.
  for (const value of 'CAB') fireEvent.click(screen.getByRole('option', { name: value }));
  expect(screen.getByRole('status').textContent).toBe('CAB');
  fireEvent.click(screen.getByRole('option', { name: 'A' }));
  expect(screen.getByRole('status').textContent).toBe('CB');
});

describe('accounts', () => {
  const accounts = [
    { id: 'id-1', name: 'Shop', type: 'AWS' },
    { id: 'id-2', name: 'Data', type: 'AWS' },
    { id: 'id-3', name: 'Resold', type: 'ECloudValley' },
    { id: 'id-4', name: 'Pay', type: 'Azure' },
  ];
  function Form() {
    const [ids, setIds] = useState(['id-4']);
    return (
      <>
        <AccountMultiSelect alwaysOpen accounts={accounts} selectedIds={ids} onChange={setIds} />
        <output>{ids.join()}</output>
      </>
    );
  }
  const selected = () => screen.getByRole('status').textContent;

  // The filter picks by provider, so id-3 is left out. The Azure account that was selected from
  // the start stays in front, the two AWS ones are appended, and clearing removes just those two.
  test('select all and clear under a provider filter leave the other providers alone', async () => {
    const user = userEvent.setup();
    render(<Form />);
    await user.click(button('Provider'));
    await user.click(button(/^AWSAWS/));
    await user.keyboard('{Escape}');
    await user.click(button('Select all'));
    expect(selected()).toBe('id-4,id-1,id-2');
    await user.click(button('Clear filtered'));
    expect(selected()).toBe('id-4');
  });

  test('the arrow keys stay in the provider menu, and in the search while a word is being composed', async () => {
    const user = userEvent.setup();
    render(<Form />);
    const search = screen.getByRole('textbox');
    // Nothing has been clicked yet, so the search field must have taken the focus by itself. While
    // an input method is composing, the arrow belongs to its list of suggestions.
    fireEvent.keyDown(search, { key: 'ArrowDown', isComposing: true });
    expect(document.activeElement).toBe(search);
    await user.click(button('Provider'));
    // React passes key events of the menu on to the picker that rendered it. If the picker acted
    // on them too, the focus would jump to its own rows instead of reaching the menu's second
    // provider.
    await user.keyboard('{ArrowDown}{ArrowDown}');
    expect(document.activeElement!.textContent).toMatch(/^Azure/);
  });

  test('Enter in the search leaves the form around it alone', async () => {
    // Should a submit slip through, preventDefault keeps the page from being sent, and the mock
    // still counts the call.
    const onSubmit = vi.fn(event => event.preventDefault());
    render(
      <form onSubmit={onSubmit}>
        <Form />
        <button type="submit">Create</button>
      </form>,
    );
    await userEvent.type(screen.getByRole('textbox'), 'Shop{Enter}');
    expect(onSubmit).not.toHaveBeenCalled();
  });

  test('the search finds names and providers, not ids', () => {
    render(<Form />);
    const listed = (search: string) => {
      fireEvent.change(screen.getByRole('textbox'), { target: { value: search } });
      // An account counts as listed when its id is on the page. The output element is ignored
      // because it prints the selected ids, so id-4 would be found there as well.
      return accounts.filter(({ id }) => screen.queryByText(id, { ignore: 'output' })).map(({ id }) => id);
    };
    expect(listed(' aws')).toEqual(['id-1', 'id-2', 'id-3']);
    expect(listed('id-2')).toEqual([]);
    // Nothing matches "id-2", so there is nothing to add and the selection stays as it was.
    click('Select all');
    expect(selected()).toBe('id-4');
  });
});

describe('calendars', () => {
  // Only Date is faked, so real timers go on running. The text has no time zone and is read as
  // local time.
  const at = (now: string) => vi.useFakeTimers({ now: new Date(now), toFake: ['Date'] });

  test('a month is picked from the viewed year', () => {
    const onChange = vi.fn();
    at('2026-06-18T12:00');
    render(<MonthPicker value="2024-11" onChange={onChange} />);
    click('Nov 2024');
    expect(button('Nov').getAttribute('aria-pressed')).toBe('true');
    // The view opens at the value's year, not today's: one step from 2024 gives 2025, where March
    // is picked.
    click('Next year');
    click('Mar');
    expect(onChange.mock.calls).toEqual([['2025-03']]);
  });

  test('a day grid starts on Monday and steps across the year; today is the local day', async () => {
    const onChange = vi.fn();
    // Half an hour before midnight, a day taken from UTC would already be 1 April in zones west of
    // Greenwich.
    at('2026-03-31T23:30');
    await i18n.changeLanguage('zh');
    render(<DayPicker value="2025-01-05" onChange={onChange} />);
    click('2025年1月5日');
    click('上个月');
    // 1 December 2024 was a Sunday.
    expect(button('2024年12月1日').style.gridColumnStart).toBe('7');
    click('今天');
    expect(onChange.mock.calls).toEqual([['2026-03-31']]);
  });

  test('a range is given with its earlier month first, and forgotten when it is left half done', () => {
    const onChange = vi.fn();
    at('2025-03-10T12:00');
    render(<MonthRangePicker startValue="" endValue="2024-12" onChange={onChange} />);
    // The same button opens and closes the panel. Clicking it twice after "May" therefore drops
    // the lone start month, and the next opening asks for a start again.
    const open = () => click('Select month range');
    open();
    click('Dec');
    click('Next year');
    click('Jan');
    open();
    click('May');
    open();
    open();
    screen.getByText('Select start month');
    click('Feb');
    click('Feb');
    open();
    // Counts the current month in: from March 2025 back to April 2024 makes twelve.
    click('Last 12 months');
    expect(onChange.mock.calls).toEqual([
      ['2024-12', '2025-01'],
      ['2024-02', '2024-02'],
      ['2024-04', '2025-03'],
    ]);
  });
});
