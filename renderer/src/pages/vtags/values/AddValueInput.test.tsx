import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { AddValueInput } from './AddValueInput.tsx';

test.each([
  { way: 'typed', text: 'Research, Inc.', values: ['Research, Inc.'] },
  { way: 'pasted', text: 'Research, Inc.\nSales', values: ['Research, Inc.', 'Sales'] },
  { way: 'pasted over what is there', text: 'Legal\nResearch, Inc.\nSales', values: ['Research, Inc.', 'Sales'] },
])('"$text", $way, becomes $values', async ({ way, text, values }) => {
  await i18n.changeLanguage('en');
  const { requests } = fakeEngine(() => success({ list: [] }));
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <AddValueInput
          vTag={{ keyId: 'k1', key: 'Team', values: [{ id: 'v1', value: 'Legal' }] }}
          onCreated={() => {}}
        />
      </ToastProvider>
    </QueryClientProvider>,
  );
  fireEvent.click(screen.getByRole('button', { name: 'Add value' }));
  const field = screen.getByRole('textbox', { name: 'Add value' });
  if (way === 'typed') fireEvent.change(field, { target: { value: text } });
  else fireEvent.paste(field, { clipboardData: { getData: () => text } });
  fireEvent.keyDown(field, { key: 'Enter' });
  await expect.poll(() => requests.find(({ method }) => method !== 'GET')?.body).toEqual({ values });
});
