import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { VTagsPage } from './VTagsPage.tsx';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
});

test('what could not be read is neither taken for empty nor for unused', async () => {
  const broken = new Set(['/v1/qan/vt', '/v1/qan/vt/mapping/groups']);
  const answers: Record<string, object> = {
    '/v1/qan/vt': { list: [{ keyId: 'k1', key: 'Team', values: [{ id: 'v1', value: 'Shop' }] }] },
    '/v1/qan/vt/mapping/groups': { list: [{ keyId: 'k1', valId: 'v1', accountId: 'a1' }] },
  };
  fakeEngine(({ path }) => {
    if (broken.has(path)) throw new Error('The engine is busy');
    return success(answers[path] ?? {});
  });
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <MemoryRouter>
          <VTagsPage />
        </MemoryRouter>
      </ToastProvider>
    </QueryClientProvider>,
  );
  const retry = await screen.findByRole('button', { name: 'Retry' });
  expect(screen.queryByText('No virtual tags yet')).toBeNull();
  broken.delete('/v1/qan/vt');
  fireEvent.click(retry);

  const remove = await screen.findByRole('button', { name: 'Delete Shop' });
  fireEvent.click(remove);
  await screen.findAllByText('The engine is busy');
  expect(screen.queryByText('Unused')).toBeNull();
  expect(screen.queryByRole('dialog')).toBeNull();

  broken.clear();
  fireEvent.click(remove);
  expect((await screen.findByRole('dialog')).textContent).toContain('1 accounts use it');
});
