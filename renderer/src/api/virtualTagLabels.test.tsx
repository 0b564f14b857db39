import { expect, test, vi } from 'vitest';
import { i18n } from '../config/i18n.ts';
import { delocalizeVtagUnassignedGroupKey, localizeVtagUnassignedGroupKey } from './virtualTagLabels.ts';

test('what has no value is named in the language that is on, and thousands of rows ask for its name once', async () => {
  const translate = vi.spyOn(i18n, 't');
  for (const [language, label] of [
    ['en', 'Unassigned'],
    ['ja', '未割り当て'],
    ['zh', '未分配'],
  ] as const) {
    await i18n.changeLanguage(language);
    translate.mockClear();
    expect(localizeVtagUnassignedGroupKey('N/A')).toBe(label);
    const keys = Array.from({ length: 1000 }, (_, row) => (row === 7 ? label : `team ${row}`));
    expect(keys.map(delocalizeVtagUnassignedGroupKey).indexOf('N/A')).toBe(7);
    expect(translate).toHaveBeenCalledTimes(1);
  }
});
