import { expect, test, vi } from 'vitest';
import { i18n } from '../config/i18n.ts';
import { vtagValueLabel } from './virtualTagLabels.ts';

test('what has no value is named in the language that is on, apart from a value of that name, and thousands of rows ask for it once', async () => {
  const translate = vi.spyOn(i18n, 't');
  for (const [language, label] of [
    ['en', 'Unassigned'],
    ['ja', '未割り当て'],
    ['zh', '未分配'],
  ] as const) {
    await i18n.changeLanguage(language);
    translate.mockClear();
    expect(['N/A', label, ...Array.from({ length: 1000 }, () => 'team')].map(vtagValueLabel).slice(0, 3)).toEqual([
      label,
      `“${label}”`,
      'team',
    ]);
    expect(translate).toHaveBeenCalledTimes(1);
  }
});
