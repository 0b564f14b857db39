import { act, renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';
import { useTreeState } from './VTagTree.tsx';

test('a key opens when it becomes the active one, also beside the tree, and only the user folds it up', () => {
  const { result, rerender } = renderHook(useTreeState, { initialProps: 'team' });
  rerender('stage');
  expect([...result.current.open]).toEqual(['team', 'stage']);
  act(() => result.current.setOpen(new Set(['team'])));
  rerender('team');
  expect([...result.current.open]).toEqual(['team']);
});
