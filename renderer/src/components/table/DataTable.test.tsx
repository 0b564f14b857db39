/*
 * Exercises the table as a user meets it: a small component builds a real model from three costs,
 * puts a pager, the style context and toasts around it, and the tests read rows, buttons and
 * panels from the rendered page. Several tests render the same table again with other data or
 * options, to see what the model keeps and what it resets: the page, open rows, the controls in
 * cells. Texts are matched in English, so the language is set before each test.
 */
import { act, render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import type { ComponentProps } from 'react';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { i18n } from '../../config/i18n.ts';
import { ToastProvider } from '../useToast.tsx';
import { DataTable } from './DataTable.tsx';
import { DataTableExpandButton } from './DataTableExpandButton.tsx';
import { DataTablePagination } from './DataTablePagination.tsx';
import { multiSelectFilterFn } from './multiSelectFilterFn.ts';
import { type TableStyle, TableStyleContext } from './tableTexts.ts';
import { tableColumns, type TableModelOptions, useTableModel } from './useTableModel.ts';

interface Cost {
  name: string;
  state: string;
  amount: number;
}

/**
 * The expected rows below rest on these values: by name, by state and by amount the order differs
 * each time, all three names contain an 'o', and 'stor' is found in one alone.
 */
const costs: Cost[] = [
  { name: 'Compute', state: 'open', amount: 30 },
  { name: 'Storage', state: 'paid', amount: 10 },
  { name: 'Network', state: 'late', amount: 20 },
];

const column = tableColumns<Cost>();
/**
 * Covers the cases the menus tell apart: no accessor and an empty header, a multiple choice, a
 * single choice, and a header that is a function, for which the id has to serve as the name. Built
 * once out here, so that a rerender passes the same array.
 */
const columns = column.columns([
  column.display({ id: 'open', header: '', cell: ({ row }) => <DataTableExpandButton row={row} /> }),
  column.accessor('name', {
    header: 'Name',
    filterFn: multiSelectFilterFn,
    meta: { filterVariant: 'multiSelect' },
    cell: ({ getValue }) => <span data-testid="name">{getValue()}</span>,
  }),
  column.accessor('state', { header: 'State', meta: { filterVariant: 'select' } }),
  column.accessor('amount', { header: () => 'Amount', meta: { align: 'right' } }),
]);

type Props = Omit<ComponentProps<typeof DataTable<Cost>>, 'table'> & {
  data?: Cost[];
  options?: Partial<TableModelOptions<Cost>>;
  tableStyle?: TableStyle;
};

/**
 * The options are spread last, so a test can replace the columns or any other default of the
 * model. What remains of the props goes to DataTable itself.
 */
function Table({ data = costs, options, tableStyle = 'general', ...props }: Props) {
  const table = useTableModel<Cost>({ data, columns, getRowCanExpand: () => true, ...options });
  return (
    <ToastProvider>
      <TableStyleContext value={tableStyle}>
        <DataTable table={table} footer={<DataTablePagination table={table} />} {...props} />
      </TableStyleContext>
    </ToastProvider>
  );
}

/**
 * One shared array, so that rerenders with no rows hand the model the same data and not a new
 * empty list each time.
 */
const none: Cost[] = [];
/**
 * Gives the names in the order drawn, for the current page alone. It queries without throwing, so
 * a table without rows yields an empty list.
 */
const names = () => screen.queryAllByTestId('name').map(cell => cell.textContent);
const press = (name: string | RegExp) => userEvent.click(screen.getByRole('button', { name }));

beforeEach(async () => {
  await i18n.changeLanguage('en');
});

describe('in place of rows', () => {
  // The same empty table is rendered with one reason fewer each time, so each step shows what the
  // previous one had covered.
  test('loading wins over an error, an error over being empty', () => {
    const { rerender } = render(<Table data={none} loading error="gone" emptyMessage="No costs" />);
    expect(screen.getByText('Loading…')).toBeTruthy();
    expect(screen.queryByRole('alert')).toBeNull();
    rerender(<Table data={none} error="gone" emptyMessage="No costs" />);
    expect(screen.getByRole('alert')).toBeTruthy();
    rerender(<Table data={none} emptyMessage="No costs" />);
    expect(screen.getByText('No costs')).toBeTruthy();
  });

  // With rows present, neither loading nor an error may replace them; the error stands above them
  // instead. No onRetry is passed, so Retry has to fall back on onRefresh.
  test('rows stay while they are refreshed and when that fails, with a way to try again', async () => {
    const onRefresh = vi.fn();
    const { rerender } = render(<Table loading />);
    expect(names()).toHaveLength(3);
    rerender(<Table error="gone" onRefresh={onRefresh} />);
    expect(names()).toHaveLength(3);
    await press('Retry');
    expect(onRefresh).toHaveBeenCalledOnce();
  });
});

// The Expand button lies inside the row, so its click bubbles up to the row's handler, which has
// to tell it from a click on plain text. The panel's cell spans all four visible columns, hence
// the colSpan of 4.
test('a press on a row opens it, a press on a control in it does not', async () => {
  const onRowClick = vi.fn();
  render(<Table onRowClick={onRowClick} renderDetailPanel={({ row }) => `Details of ${row.original.name}`} />);
  await userEvent.click(screen.getAllByRole('button', { name: 'Expand' })[0]!);
  expect(onRowClick).not.toHaveBeenCalled();
  expect(screen.getByText('Details of Compute').closest('td')!.colSpan).toBe(4);
  await userEvent.click(screen.getByText('Storage'));
  expect(onRowClick.mock.calls[0]![0].original.name).toBe('Storage');
});

// Every record is a new object here, so the open state must hang on the row's id and not on the
// record. The panel is drawn from the new data: 30 + 1 gives 31.
test('an open row stays open when new figures come', async () => {
  const renderDetailPanel: Props['renderDetailPanel'] = ({ row }) => `${row.original.amount} in detail`;
  const { rerender } = render(<Table renderDetailPanel={renderDetailPanel} />);
  await userEvent.click(screen.getAllByRole('button', { name: 'Expand' })[0]!);
  const data = costs.map(cost => ({ ...cost, amount: cost.amount + 1 }));
  await act(async () => rerender(<Table data={data} renderDetailPanel={renderDetailPanel} />));
  expect(screen.getByText('31 in detail')).toBeTruthy();
});

// With one row a page and the highest amount first, the order is 30, 20, 10 and the second page
// shows Network. Storage at 25 moves into second place, so the same page now shows Storage. The
// ids are the names, so renaming all rows makes them other rows, and the page goes back to the
// first, with Compute at 30.
test('new figures leave the user on the page that is read, other rows begin at the first', async () => {
  const options = {
    getRowId: ({ name }: Cost) => name,
    initialState: { pagination: { pageIndex: 1, pageSize: 1 }, sorting: [{ id: 'amount', desc: true }] },
  };
  const { rerender } = render(<Table options={options} />);
  expect(names()).toEqual(['Network']);
  const dearer = costs.map(cost => ({ ...cost, amount: cost.name === 'Storage' ? 25 : cost.amount }));
  await act(async () => rerender(<Table options={options} data={dearer} />));
  expect(names()).toEqual(['Storage']);
  const others = dearer.map(cost => ({ ...cost, name: `Other ${cost.name}` }));
  await act(async () => rerender(<Table options={options} data={others} />));
  expect(names()).toEqual(['Other Compute']);
});

// With autoResetPageIndex off the library itself leaves the index at 2 when rows change, so a move
// to another page has to come from the table's own code.
describe('a later page that has lost its rows', () => {
  const options = {
    autoResetPageIndex: false,
    initialState: { pagination: { pageIndex: 2, pageSize: 1 } },
  };

  // Three rows at one a page put Network on the third page. With two rows left, index 2 is past
  // the end and the last page, Storage, takes its place. The search then ignores the blank at the
  // end of 'Compute ', but not the one within 'Compute r', which finds nothing and must not be
  // reported as a table without costs.
  test('gives way to the last one after a deletion, and to what a search finds', async () => {
    const { rerender } = render(<Table toolbar emptyMessage="No costs yet" options={options} />);
    expect(names()).toEqual(['Network']);
    rerender(<Table toolbar emptyMessage="No costs yet" options={options} data={costs.slice(0, 2)} />);
    expect(names()).toEqual(['Storage']);
    // As a name comes with its copied blank.
    await userEvent.type(screen.getByRole('textbox'), 'Compute ');
    expect(names()).toEqual(['Compute']);
    await userEvent.type(screen.getByRole('textbox'), 'r');
    expect(screen.getByText('No matching results')).toBeTruthy();
    expect(screen.queryByText('No costs yet')).toBeNull();
  });

  // All three names contain an 'o', so the third page still exists after the search. It's left all
  // the same, since the best place to read results from is their start.
  test('gives way to the first one of a search', async () => {
    render(<Table toolbar options={options} />);
    await userEvent.type(screen.getByRole('textbox'), 'o');
    expect(names()).toEqual(['Compute']);
  });

  // With manual pagination the rows come from outside, and a rowCount of 0 may just mean that no
  // answer has come, so index 2 is kept. Once the count is 2, at one row a page, index 2 is past
  // the end and the owner is told once.
  test('stays while the engine has not yet said how many there are', () => {
    const onPaginationChange = vi.fn();
    const paged = { ...options, manualPagination: true, onPaginationChange };
    const { rerender } = render(<Table data={none} options={{ ...paged, rowCount: 0 }} />);
    expect(onPaginationChange).not.toHaveBeenCalled();
    rerender(<Table data={none} options={{ ...paged, rowCount: 2 }} />);
    expect(onPaginationChange).toHaveBeenCalledOnce();
  });
});

// Each call makes a new cell function. If it were rendered as a component, React would see a new
// type and replace the button; the element from before the rerender must still be in the document.
test('a control in a cell stays the same when its columns are put together anew', () => {
  const anew = () =>
    column.columns([column.display({ id: 'menu', cell: () => <button type="button">{'Menu'}</button> })]);
  const { rerender } = render(<Table options={{ columns: anew() }} />);
  const [menu] = screen.getAllByRole('button', { name: 'Menu' });
  rerender(<Table options={{ columns: anew() }} />);
  expect(menu!.isConnected).toBe(true);
});

// Index 4 at 20 rows a page starts at 4 × 20 + 1 = 81 and ends at 95, the fifth of five pages, so
// the last two of the four buttons are disabled. An empty table counts 0 pages and disables all
// four.
test('the pager counts rows and pages', () => {
  const data = Array.from({ length: 95 }, (_, index) => ({ ...costs[0]!, name: String(index) }));
  const options = { initialState: { pagination: { pageIndex: 4, pageSize: 20 } } };
  const { unmount } = render(<Table data={data} options={options} />);
  expect(screen.getByText('81–95 / 95')).toBeTruthy();
  expect(screen.getByText('5 / 5')).toBeTruthy();
  const disabled = () =>
    screen.getAllByRole('button', { name: / page$/ }).map(button => (button as HTMLButtonElement).disabled);
  expect(disabled()).toEqual([false, false, true, true]);
  // The queries search the whole document, so the first table has to go before the second is
  // counted.
  unmount();
  render(<Table data={none} />);
  expect(screen.getByText('0 / 0')).toBeTruthy();
  expect(disabled()).toEqual([true, true, true, true]);
});

describe('refreshing', () => {
  // A refresh may fail in two ways, by rejecting or by resolving to false, and both must be
  // reported alike.
  test.each([
    { what: 'new rows', refresh: () => Promise.resolve(true), says: 'Refreshed' },
    { what: 'a rejection', refresh: () => Promise.reject(new Error('502')), says: 'Refresh failed' },
    { what: 'the answer that it failed', refresh: () => Promise.resolve(false), says: 'Refresh failed' },
  ])('that ends with $what says "$says"', async ({ refresh, says }) => {
    render(<Table toolbar onRefresh={refresh} />);
    await press('Refresh');
    expect(await screen.findByText(says)).toBeTruthy();
  });

  // The promise stays pending until finish is called, so the second press falls into the running
  // refresh and must not start another. A success message of null suppresses the note.
  test('runs once at a time and keeps quiet when told to', async () => {
    let finish = () => {};
    const onRefresh = vi.fn(() => new Promise<void>(resolve => void (finish = resolve)));
    render(<Table toolbar onRefresh={onRefresh} refreshSuccessMessage={null} />);
    await press('Refresh');
    await press('Refresh');
    expect(onRefresh).toHaveBeenCalledOnce();
    await act(async () => finish());
    expect(screen.queryByText('Refreshed')).toBeNull();
  });
});

// The search prop stays '' because the owner here doesn't pass the new text back, so the table
// reports the 's' and still shows three rows. Without the prop it filters by itself.
test('a controlled search leaves the filtering to its owner', async () => {
  const onSearchChange = vi.fn();
  const { rerender } = render(<Table toolbar search="" onSearchChange={onSearchChange} />);
  await userEvent.type(screen.getByPlaceholderText('Search…'), 's');
  expect(onSearchChange).toHaveBeenCalledWith('s');
  expect(names()).toHaveLength(3);
  rerender(<Table toolbar />);
  await userEvent.type(screen.getByPlaceholderText('Search…'), 'stor');
  expect(names()).toEqual(['Storage']);
  await press('Clear search');
  expect(names()).toHaveLength(3);
});

describe('the filter menu', () => {
  // Looked up anew on each call, since the dialog is gone after closing and a new one comes with
  // the next opening.
  const menu = () => within(screen.getByRole('dialog'));
  const open = async (entry: RegExp) => {
    await press(/^Filter/);
    await userEvent.click(menu().getByRole('button', { name: entry }));
  };

  // Two values are listed by name and three are given as a number. Label and summary are adjacent
  // elements, so their texts run together as 'NameCompute、Network'. Storage can still be picked
  // although the filter has already hidden its row, and Reset closes the menu as well.
  test('filters by several values and sums them up', async () => {
    render(<Table toolbar enableFilters />);
    await open(/^Name/);
    const pick = (name: RegExp) => userEvent.click(menu().getByRole('checkbox', { name }));
    await pick(/Compute/);
    await pick(/Network/);
    expect(names()).toEqual(['Compute', 'Network']);
    await userEvent.click(menu().getByRole('button', { name: 'Back' }));
    expect(menu().getByRole('button', { name: /^Name/ }).textContent).toBe('NameCompute、Network');
    await userEvent.click(menu().getByRole('button', { name: /^Name/ }));
    await pick(/Storage/);
    await userEvent.click(menu().getByRole('button', { name: 'Back' }));
    expect(menu().getByRole('button', { name: /^Name/ }).textContent).toBe('Name3 selected');
    await userEvent.click(menu().getByRole('button', { name: 'Reset' }));
    expect(names()).toHaveLength(3);
    expect(screen.queryByRole('dialog')).toBeNull();
  });

  // After a single choice the general style returns to the list of columns, so the radio is gone;
  // the inventory style stays where it is.
  test.each([
    { tableStyle: 'general' as const, staysOpen: false },
    { tableStyle: 'inventory' as const, staysOpen: true },
  ])(
    'stays on a column after the only choice in the style "$tableStyle": $staysOpen',
    async ({ tableStyle, staysOpen }) => {
      render(<Table toolbar enableFilters tableStyle={tableStyle} />);
      await open(/^State/);
      await userEvent.click(menu().getByRole('radio', { name: 'paid' }));
      expect(names()).toEqual(['Storage']);
      expect(menu().queryByRole('radio', { name: 'paid' }) !== null).toBe(staysOpen);
    },
  );

  // There are no rows to collect values from, so 'gone' is known from the filter state alone. It
  // must still be offered, or the user couldn't take the filter off.
  test('lifts a filter whose value no row has any more', async () => {
    const options = { manualFiltering: true, initialState: { columnFilters: [{ id: 'amount', value: ['gone'] }] } };
    render(<Table toolbar enableFilters data={none} options={options} />);
    await open(/^amount/);
    await userEvent.click(menu().getByRole('checkbox', { name: 'gone' }));
    expect(menu().queryByRole('button', { name: /^amount/ })).toBeNull();
  });

  // Each step removes the button that had the focus. Going in puts it on Back, and going back puts
  // it on the column the user came from.
  test('keeps the focus on its way into a column and back', async () => {
    render(<Table toolbar enableFilters />);
    await open(/^State/);
    expect(document.activeElement).toBe(menu().getByRole('button', { name: 'Back' }));
    await userEvent.keyboard('{Enter}');
    expect(document.activeElement).toBe(menu().getByRole('button', { name: /^State/ }));
  });

  // There is no layout in the test environment, so offsetHeight is mocked. The height is taken at
  // opening, 400, and must not follow the fall to 100 that filtering brings; closing releases it.
  test('holds the height of the table while it is open', async () => {
    const height = vi.spyOn(HTMLElement.prototype, 'offsetHeight', 'get').mockReturnValue(400);
    const { container } = render(<Table toolbar enableFilters />);
    const held = () => container.querySelectorAll('[style*="min-height: 400px"]').length;
    await open(/^State/);
    height.mockReturnValue(100);
    await userEvent.click(menu().getByRole('radio', { name: 'paid' }));
    expect(held()).toBe(1);
    await userEvent.keyboard('{Escape}');
    expect(held()).toBe(0);
    height.mockRestore();
  });
});

// The column without an accessor can't be sorted, so three clicks use up the other three and the
// button is disabled. Name comes first and has no duplicates, so it alone decides the order. The
// toolbar precedes the table, so its Sort button is the first of that name.
test('sorting takes each column once', async () => {
  render(<Table toolbar enableSorting />);
  await userEvent.click(screen.getAllByRole('button', { name: 'Sort' })[0]!);
  const add = screen.getByRole('button', { name: '+ Add sort' });
  for (let count = 0; count < 3; count++) await userEvent.click(add);
  expect(add.ariaDisabled).toBe('true');
  expect(names()).toEqual(['Compute', 'Network', 'Storage']);
  expect(screen.getByRole('columnheader', { name: 'State', hidden: true }).getAttribute('aria-sort')).toBe('ascending');
  // Whoever removes the lines by keyboard stays in the panel.
  await userEvent.click(screen.getAllByRole('button', { name: 'Remove' }).at(-1)!);
  expect(screen.getByRole('dialog').contains(document.activeElement)).toBe(true);
});

// The first column has an empty header and is missing from the list; amount has a function for a
// header and is listed by its id.
test('the column menu names a column without a text by its id', async () => {
  render(<Table toolbar />);
  await press('Columns');
  const boxes = screen.getAllByRole('checkbox').map(box => box.parentElement!.textContent);
  expect(boxes).toEqual(['Name', 'State', 'amount']);
  await userEvent.click(screen.getByRole('checkbox', { name: 'State' }));
  expect(screen.queryByText('paid')).toBeNull();
});
