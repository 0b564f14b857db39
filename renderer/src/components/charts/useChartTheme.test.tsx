/*
 * Checks that `measureTheme` reads the colours from CSS variables on the root element, and that
 * `useChartTheme` measures again when the theme switches. Both tests write to that shared element,
 * so it is reset after each.
 */
import { act, renderHook } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';
import { FALLBACK_COLORS, measureTheme } from './chartTheme.ts';
import { useChartTheme } from './useChartTheme.ts';

const root = document.documentElement;
afterEach(() => {
  root.removeAttribute('style');
  delete root.dataset.theme;
});

test('every colour falls back by itself, the palette as a whole', () => {
  expect(measureTheme().colors).toEqual(FALLBACK_COLORS);
  // Two colours are enough to replace the whole fallback palette. The unset `--chart-2` leaves no
  // gap, and the spaces around the value are dropped.
  root.style.setProperty('--chart-3', ' 3 3 3 ');
  root.style.setProperty('--chart-1', '1 1 1');
  root.style.setProperty('--muted-foreground', '9 9 9');
  expect(measureTheme()).toMatchObject({
    colors: ['rgb(1 1 1)', 'rgb(3 3 3)'],
    legend: 'rgb(9 9 9)',
    cursorFill: 'rgb(9 9 9 / 0.08)',
    panelBg: 'rgb(24 24 27)',
  });
});

test.each(['bill', 'inventory'] as const)(
  'a switch of the theme recolours the charts of the kind "%s"',
  async variant => {
    root.style.setProperty('--chart-grid', '1 1 1');
    const { result } = renderHook(() => useChartTheme(variant));
    expect(result.current.grid).toBe('rgb(1 1 1)');
    // A MutationObserver reports in a microtask. Awaiting inside `act` lets it run and the new
    // state settle before the expectation.
    await act(async () => {
      root.style.setProperty('--chart-grid', '2 2 2');
      root.dataset.theme = 'light';
      await Promise.resolve();
    });
    expect(result.current.grid).toBe('rgb(2 2 2)');
  },
);
