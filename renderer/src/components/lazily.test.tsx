/*
 * Renders the View of lazily under Suspense: loaded ahead, it must show in the first render;
 * otherwise the view appears once its promise is done.
 */
import { act, render, screen } from '@testing-library/react';
import { Suspense } from 'react';
import { expect, test } from 'vitest';
import { lazily } from './lazily.tsx';

test('code that was loaded ahead shows without a placeholder; other code is waited for', async () => {
  const [ready, late] = ['ready', 'late'].map(text => lazily(async () => () => <p>{text}</p>));
  // Comes before the render, as View chooses once, when it mounts, between the loaded component
  // and the lazy one.
  await ready!.load();
  const show = ({ View }: typeof ready & object) =>
    render(
      <Suspense fallback="Loading">
        <View />
      </Suspense>,
    );
  show(ready!);
  expect(screen.queryByText('Loading')).toBeNull();
  expect(screen.getByText('ready')).toBeTruthy();
  await act(async () => void show(late!));
  expect(await screen.findByText('late')).toBeTruthy();
});
