import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { AwsExtSection } from './AwsExtSection.tsx';

beforeEach(() => i18n.changeLanguage('en'));

test('the ARN on offer is that of the export in use, until another one is typed', () => {
  fakeEngine(() => success({}));
  const reading = (exportArn: string) => (
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <AwsExtSection
          account={{ id: 'a1', name: 'Shop', type: 'AWS', currency: 'USD', defaultGroupBy: '', ext: { exportArn } }}
        />
      </ToastProvider>
    </QueryClientProvider>
  );
  const { rerender } = render(reading('arn:old'));
  fireEvent.click(screen.getByText('Enter export ARN'));
  const field = screen.getByRole<HTMLInputElement>('textbox');
  // Another export has been picked from the list.
  rerender(reading('arn:new'));
  expect(field.value).toBe('arn:new');
  fireEvent.change(field, { target: { value: 'arn:typed' } });
  rerender(reading('arn:newest'));
  expect(field.value).toBe('arn:typed');
});
