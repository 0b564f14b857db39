import { fireEvent, render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import type { ComponentProps } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import type { GrantRow } from './GrantRow.ts';
import { GrantTable } from './GrantTable.tsx';

const onRevoke = vi.fn();
let width: number;
beforeEach(async () => {
  width = 1200;
  vi.spyOn(Element.prototype, 'clientWidth', 'get').mockImplementation(() => width);
  onRevoke.mockClear();
  await i18n.changeLanguage('en');
});

const row = (id: string, more: Partial<GrantRow> = {}): GrantRow => ({
  id,
  targetType: 'account',
  targetId: `acc-${id}`,
  targetName: `Account ${id}`,
  source: 'direct',
  editable: true,
  ...more,
});

const table = (props: Partial<ComponentProps<typeof GrantTable>> & { rows: GrantRow[] }) => (
  <ToastProvider>
    <GrantTable showSource onEdit={vi.fn()} onRevoke={onRevoke} onRefresh={vi.fn()} {...props} />
  </ToastProvider>
);

test.each([1200, 800])('%i px wide: what is shared, how much of it, and what may be changed here', async wide => {
  width = wide;
  const filter = { dimensions: [{ key: 'service', values: ['ECS', 'RDS'] }] };
  render(
    table({
      rows: [
        row('own', { attributes: filter }),
        row('own', { source: 'team', teamName: 'Finance', editable: false }),
        row('unit', { targetType: 'unit', targetName: '', attributes: { domainId: 'd', unitId: 'u' } }),
      ],
    }),
  );
  const [own, inherited, unit] = (
    wide > 860 ? screen.getAllByRole('row').slice(1) : screen.getAllByRole('listitem')
  ).map(each => within(each));
  expect(own!.getByTitle('service: ECS, RDS').textContent).toBe('Partial data');
  expect(inherited!.getByText('Inherited · Finance')).toBeTruthy();
  expect(inherited!.queryByRole('button')).toBeNull();
  expect(unit!.getByText('Full data')).toBeTruthy();
  expect(unit!.getAllByText('acc-unit')).toHaveLength(2);

  await userEvent.click(own!.getByRole('button'));
  await userEvent.click(screen.getByRole('menuitem', { name: 'Revoke' }));
  expect(onRevoke).toHaveBeenCalledExactlyOnceWith('own');
});

test('a search on a later page shows what it finds, and a grant that goes leaves the page as it is', async () => {
  const rows = Array.from({ length: 25 }, (_, index) => row(`g${index}`));
  const { rerender } = render(table({ rows }));
  await userEvent.click(screen.getByRole('button', { name: 'Next page' }));
  await userEvent.click(screen.getByRole('button', { name: 'Next page' }));
  expect(screen.getByText('21–25 / 25')).toBeTruthy();
  rerender(table({ rows: rows.slice(1) }));
  expect(screen.getByText('21–24 / 24')).toBeTruthy();
  rerender(table({ rows: rows.slice(5) }));
  expect(screen.getByText('11–20 / 20')).toBeTruthy();

  fireEvent.change(screen.getByPlaceholderText('Search targets'), { target: { value: ' ACCOUNT G1 ' } });
  expect(screen.getByText('1–10 / 10')).toBeTruthy();
  fireEvent.change(screen.getByPlaceholderText('Search targets'), { target: { value: 'nothing' } });
  expect(screen.getByText('No matching results')).toBeTruthy();
});
