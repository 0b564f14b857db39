import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { fakeEngine } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { AddUnitModal } from './AddUnitModal.tsx';

test('a name with a slash is refused in the language of the user, before anything is sent', async () => {
  await i18n.changeLanguage('de');
  const { requests } = fakeEngine();
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <AddUnitModal open onClose={() => {}} domainId="org" parentId="" parentName="Org" onDone={() => {}} />
      </ToastProvider>
    </QueryClientProvider>,
  );
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'F/E' } });
  fireEvent.submit(screen.getByRole('textbox'));
  expect(await screen.findByText(/darf kein „\/“ enthalten/)).toBeTruthy();
  expect(requests).toEqual([]);
});
