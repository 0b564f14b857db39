import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, expect, test, vi } from 'vitest';
import { today } from '#common/period.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { DiscountTable } from './DiscountTable.tsx';

beforeEach(async () => {
  await i18n.changeLanguage('en');
  queryClient.clear();
  vi.spyOn(Element.prototype, 'clientWidth', 'get').mockReturnValue(1000);
  return () => void vi.restoreAllMocks();
});

const account = { id: 'a1', name: 'Shop', type: 'AWS', currency: 'USD', defaultGroupBy: 'service' };
const rules = [
  { id: 'd1', type: 'PercentageStdType', desc: '', enabled: true, detail: { discount: 0.85 } },
  { id: 'd2', type: 'VolumeType', desc: 'By volume', enabled: false, detail: { discount: 1 } },
].map(rule => ({ ...rule, accountId: 'a1', duration: { start: '2026-01-01', end: '2026-12-31' } }));

function open(answers: { types?: object; write?: object } = {}) {
  const engine = fakeEngine(({ method, path }) => {
    if (path.startsWith('/v1/qan/prov/discount/types')) {
      return answers.types ?? success({ discountTypeList: [{ type: 'PercentageStdType', desc: 'Percentage' }] });
    }
    return method === 'GET' ? success({ discountList: rules }) : (answers.write ?? success({}));
  });
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <DiscountTable account={account} />
      </ToastProvider>
    </QueryClientProvider>,
  );
  const written = () => engine.requests.filter(({ method }) => method !== 'GET');
  return { written };
}

const openMenu = async (row: number, entry: string) => {
  const menus = await screen.findAllByRole('button', { name: 'More actions' });
  await userEvent.click(menus[row]!);
  await userEvent.click(await screen.findByRole('menuitem', { name: entry }));
  return within(await screen.findByRole('dialog'));
};

test('a type without texts of its own shows what the engine says of it; rules are found by what they show', async () => {
  open();
  const [, first, second] = await waitFor(() => {
    const rows = screen.getAllByRole('row');
    expect(rows).toHaveLength(3);
    return rows;
  });
  expect(first!.textContent).toContain('Percentage discountApply a fixed percentage discount to payment85.00%');
  expect(second!.textContent).toContain('VolumeTypeBy volume100.00%');

  const search = screen.getByPlaceholderText('Search discounts…');
  for (const [text, found] of [
    ['percentage discount', first],
    ['by volume', second],
    ['85.00%', first],
  ] as const) {
    fireEvent.change(search, { target: { value: text } });
    await waitFor(() => expect(screen.getAllByRole('row')).toHaveLength(2));
    expect(screen.getAllByRole('row')[1]!.textContent).toBe(found!.textContent);
  }
});

test('a new rule must be a discount; a start after the end is for the engine to judge', async () => {
  const { written } = open();
  fireEvent.click(await screen.findByRole('button', { name: 'Add discount' }));
  const dialog = within(await screen.findByRole('dialog'));
  await dialog.findAllByText('Percentage');
  const factor = dialog.getByLabelText('Discount (0~1)');
  const confirm = dialog.getByRole('button', { name: 'Confirm' });
  for (const value of ['', '0', '-1', '1.01']) {
    fireEvent.change(factor, { target: { value } });
    fireEvent.click(confirm);
    expect(dialog.getByRole('alert').textContent).toBe('Discount must be a number between 0 and 1');
  }
  fireEvent.change(factor, { target: { value: '0.005' } });
  fireEvent.click(confirm);
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  expect(written().map(({ method, body }) => ({ method, body }))).toEqual([
    {
      method: 'PUT',
      body: {
        type: 'PercentageStdType',
        enabled: true,
        duration: { start: today(), end: today() },
        detail: { discount: 0.005 },
      },
    },
  ]);
});

test('types that cannot be read say so, and no rule is made without one', async () => {
  const { written } = open({ types: { status: 500, data: { error: { message: 'No types' } } } });
  fireEvent.click(await screen.findByRole('button', { name: 'Add discount' }));
  await screen.findByRole('button', { name: 'Retry' });
  fireEvent.click(screen.getByRole('button', { name: 'Confirm' }));
  screen.getByText('Please choose a discount type');
  expect(written()).toEqual([]);
});

test('an edit sends days and factor alone, and shows a refusal in the dialog', async () => {
  const { written } = open({ write: { status: 409, data: { error: { message: 'Overlaps another rule' } } } });
  const dialog = await openMenu(0, 'Edit discount');
  fireEvent.change(dialog.getByLabelText('Discount (0~1)'), { target: { value: '0.9' } });
  fireEvent.click(dialog.getByRole('button', { name: 'Confirm' }));
  await dialog.findByText('Overlaps another rule');
  expect(written().map(({ body }) => body)).toEqual([
    { id: 'd1', duration: { start: '2026-01-01', end: '2026-12-31' }, detail: { discount: 0.9 } },
  ]);
});

test('a switch that the engine refuses stays where it was', async () => {
  const { written } = open({ write: { status: 500, data: { error: { message: 'No disk' } } } });
  const [first] = await screen.findAllByRole('switch', { name: 'Enabled' });
  fireEvent.click(first!);
  await screen.findByText('No disk');
  expect(first!.ariaChecked).toBe('true');
  expect(written().map(({ path }) => path)).toEqual(['/v1/qan/prov/account/a1/discount/d1/disable']);
});
