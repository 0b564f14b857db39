import { renderHook } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import { useScheduleWords } from './ScheduleText.tsx';

beforeEach(() => i18n.changeLanguage('en'));

test.each([
  ['30 8 * * 1', 'Weekly · Mon · 08:30'],
  ['0 9 * * 1-5', 'Custom · 09:00'],
  ['0 */2 * * *', 'Custom'],
  ['0 9 1,15 * *', 'Custom · 09:00'],
])('"%s" reads "%s"', (spec, words) => {
  expect(renderHook(() => useScheduleWords(spec)).result.current).toBe(words);
});
