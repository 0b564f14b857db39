import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { beforeAll, expect, test, vi } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import { UnitCell } from './UnitCell.tsx';

beforeAll(() => i18n.changeLanguage('en'));

const units = ['Shop', 'Search', 'Payments', 'Data', 'Platform', 'Support', 'Sales'].map(name => ({
  id: name,
  name,
  shortName: name,
}));

test.each([
  { keys: 'pay{Enter}', chosen: ['Payments'] },
  // Neither the first cost centre nor one of the entries below the list.
  { keys: '{Enter}', chosen: [] },
  { keys: 'nothing{Enter}', chosen: [] },
])('"$keys" in a row’s list of cost centres chooses $chosen', async ({ keys, chosen }) => {
  const onChange = vi.fn();
  function Cell() {
    const [open, onOpenChange] = useState(false);
    return <UnitCell {...{ units, open, onOpenChange, onChange }} shares={[]} saving={false} disabled={false} />;
  }
  render(<Cell />);
  await userEvent.click(screen.getByRole('button'));
  await userEvent.keyboard(keys);
  expect(onChange.mock.calls.flatMap(([shares]) => shares.map(({ unitId }: { unitId: string }) => unitId))).toEqual(
    chosen,
  );
});
