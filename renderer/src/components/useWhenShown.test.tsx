import { renderHook } from '@testing-library/react';
import { Activity, type ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { useWhenShown } from './useWhenShown.ts';

test('what follows a save comes at once, on the return to its tab, or never once it is closed', () => {
  let mode: 'visible' | 'hidden' = 'visible';
  const wrapper = ({ children }: { children: ReactNode }) => <Activity mode={mode}>{children}</Activity>;
  const { result, rerender, unmount } = renderHook(useWhenShown, { wrapper });
  const follow = vi.fn();
  result.current(follow);
  expect(follow).toHaveBeenCalledTimes(1);
  mode = 'hidden';
  rerender();
  result.current(follow);
  expect(follow).toHaveBeenCalledTimes(1);
  mode = 'visible';
  rerender();
  expect(follow).toHaveBeenCalledTimes(2);
  unmount();
  result.current(follow);
  expect(follow).toHaveBeenCalledTimes(2);
});
