import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { NameFormDialog } from './NameFormDialog.tsx';

test('a name shows what others call it by now, until something else is typed', () => {
  const dialog = (initialName: string) => (
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <NameFormDialog
          open
          onClose={() => {}}
          title="Rename"
          label="Name"
          initialName={initialName}
          submitLabel="Save"
          onSubmit={async () => {}}
        />
      </ToastProvider>
    </QueryClientProvider>
  );
  const { rerender } = render(dialog('Shop'));
  const field = () => screen.getByRole<HTMLInputElement>('textbox');
  rerender(dialog('Web shop'));
  expect(field().value).toBe('Web shop');
  fireEvent.change(field(), { target: { value: 'Store' } });
  rerender(dialog('Web'));
  expect(field().value).toBe('Store');
});
