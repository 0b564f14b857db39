import { act, render } from '@testing-library/react';
import { useEffect } from 'react';
import { MemoryRouter, useLocation } from 'react-router';
import { expect, test } from 'vitest';
import { usePatchParams } from './usePatchParams.ts';

test('changes that several parts of a view make in one moment all reach the address', () => {
  let search = '';
  let patchOfFirstDrawing: ReturnType<typeof usePatchParams> | undefined;
  function Toolbar() {
    const patch = usePatchParams();
    search = useLocation().search;
    patchOfFirstDrawing ??= patch;
    useEffect(() => patch({ groupBy: 'region' }), [patch]);
    return null;
  }
  function Charts() {
    const patch = usePatchParams();
    useEffect(() => patch({ service: 'Compute', report: null }), [patch]);
    return null;
  }
  render(
    <MemoryRouter initialEntries={['/bills/account/1?grant=g&report=7']}>
      <Toolbar />
      <Charts />
    </MemoryRouter>,
  );
  expect(search).toBe('?grant=g&groupBy=region&service=Compute');
  // A callback from an earlier drawing works on the address as it is now.
  act(() => patchOfFirstDrawing!({ currency: 'EUR' }));
  expect(search).toBe('?grant=g&groupBy=region&service=Compute&currency=EUR');
});
