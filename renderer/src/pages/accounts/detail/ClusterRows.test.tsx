import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { i18n } from '#page/config/i18n.ts';
import { ClusterRows } from './ClusterRows.tsx';

beforeEach(() => i18n.changeLanguage('en'));

test('the result of a test goes with the address that it was about', async () => {
  fakeEngine(() => success({ ok: false, error: 'No answer' }));
  const prom = { source: 'manual', endpoint: 'https://prom.test', hasToken: false } as const;
  render(
    <table>
      <tbody>
        <ClusterRows
          open
          busy={false}
          cluster={{ clusterId: 'c1', name: 'Shop', clusterType: '', size: 1, region: '', prom }}
          ext={{}}
          accountId="a1"
          onToggle={() => {}}
          onSave={() => {}}
        />
      </tbody>
    </table>,
  );
  fireEvent.click(screen.getByRole('button', { name: 'Test connection' }));
  await screen.findByText('No answer');
  fireEvent.change(screen.getAllByRole('textbox')[0]!, { target: { value: 'https://other.test' } });
  await waitFor(() => expect(screen.queryByText('No answer')).toBeNull());
});
