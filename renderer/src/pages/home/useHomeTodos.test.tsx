import { renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';
import type { AsyncJob } from '#page/api/JobService.ts';
import { i18n } from '#page/config/i18n.ts';
import { useSyncTodos } from './useHomeTodos.ts';

test('the agent hears which of two accounts of one name failed to sync', async () => {
  await i18n.changeLanguage('en');
  const accounts = new Map(['a1', 'a2', 'a3'].map(id => [id, { name: id === 'a3' ? 'Shop' : 'Data', type: 'AWS' }]));
  const accountList = [...accounts.keys()].map(id => ({ id }));
  const recent = [{ type: 'SyncBills', state: 'failed', error: 'Expired', accountList } as AsyncJob];
  const jobs = { data: { data: { active: [], recent } } } as unknown as Parameters<typeof useSyncTodos>[0];
  const { result } = renderHook(() => useSyncTodos(jobs, accounts));
  expect(result.current.items.map(({ ask }) => /"(.*?)"/.exec(ask)?.[1])).toEqual(['Data (a1)', 'Data (a2)', 'Shop']);
});
