import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { abill, money, pbill } from '#common/billFixtures.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { SettingsProvider } from '#page/app/context/SettingsContext.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { PBillAiUsage } from './PBillAiUsage.tsx';

beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
});

afterEach(() => void vi.useRealTimers());

const open = (address = '/?period=2026-05') =>
  render(
    <QueryClientProvider client={queryClient}>
      <SettingsProvider>
        <ToastProvider>
          <MemoryRouter initialEntries={[address]}>
            <PBillAiUsage />
          </MemoryRouter>
        </ToastProvider>
      </SettingsProvider>
    </QueryClientProvider>,
  );
const usageOf = (timestamp: string) => ({
  timestamp,
  byGroup: ['gpt-5', 'gemini'].map(key => ({ groupKey: { key, desc: '' }, bill: money(5), usageByUnit: [] })),
});

test('what the views were turned to outlives steps to other periods, also to one without usage', async () => {
  fakeEngine(({ path, body }) => {
    if (!path.endsWith('/ai-usage')) return success({});
    const { start } = (body as { timePeriod: { start: string } }).timePeriod;
    return success({ usageList: start === '2026-04-01' ? [] : [usageOf(start)] });
  });
  open();
  fireEvent.click(await screen.findByRole('radio', { name: 'Cache hit rate' }));
  fireEvent.change(screen.getByPlaceholderText('Search models'), { target: { value: 'gem' } });
  await waitFor(() => expect(screen.getAllByRole('row')).toHaveLength(2));
  fireEvent.click(screen.getByRole('button', { name: 'Previous period' }));
  await screen.findByText('No AI usage data for this period');
  fireEvent.click(screen.getByRole('button', { name: 'Previous period' }));
  const cache = await screen.findByRole('radio', { name: 'Cache hit rate' });
  expect(cache.getAttribute('aria-checked')).toBe('true');
  expect(screen.getAllByRole('row')).toHaveLength(2);
});

test('images that credits have paid for stay in sight, with what they were invoiced', async () => {
  const bill = { ...money(0), invoice: { ...money(0).invoice, curr: { ...money(0).payment.curr, total: 7 } } };
  const images = { groupKey: { key: 'gpt-image', desc: '' }, bill, usageByUnit: [] };
  fakeEngine(({ path }) =>
    success(path.endsWith('/ai-usage') ? { usageList: [{ timestamp: '2026-05-01', byGroup: [images] }] } : {}),
  );
  open();
  expect((await screen.findAllByRole('row')).at(-1)!.textContent).toContain('gpt-image');
  expect(screen.getByRole('region', { name: 'Usage analysis' }).textContent).toContain('Invoiced: ¥7.00');
});

test('what cannot be read is no usage of zero, and a failed refresh keeps what is known', async () => {
  let fails = true;
  fakeEngine(({ path }) => {
    if (!path.endsWith('/ai-usage')) return success({});
    return fails
      ? { data: { code: 5, error: { message: 'engine stopped' } } }
      : success({ usageList: [usageOf('2026-05-01')] });
  });
  open();
  await screen.findByText('engine stopped');
  expect(screen.getByRole('region', { name: 'Payable' }).textContent).toBe('Payable—');
  fails = false;
  fireEvent.click(screen.getByRole('button', { name: 'Retry' }));
  await waitFor(() => expect(screen.getAllByRole('row')).toHaveLength(3));
  expect(screen.getByRole('region', { name: 'Payable' }).textContent).toContain('10');
  fails = true;
  fireEvent.click(screen.getByRole('button', { name: 'Refresh' }));
  await screen.findByText('engine stopped');
  expect(screen.getAllByRole('row')).toHaveLength(3);
});

test.each([
  { case: 'all accounts', address: '/', says: /for AWS, Azure is being connected/ },
  { case: 'an AWS account', address: '/?aiAccount=aws-1', says: /for AWS is being connected/ },
])('figures of $case name the providers whose AI usage isn’t in them', async ({ address, says }) => {
  const accountList = [
    { id: 'aws-1', type: 'AWS' },
    { id: 'aws-2', type: 'AWS' },
    { id: 'azure', type: 'Azure' },
    { id: 'openai', type: 'OpenAI' },
    { id: 'status', type: 'Linode' },
  ].map(account => ({ ...account, name: account.id }));
  fakeEngine(({ path }) =>
    success(path.endsWith('/ai-usage') ? { usageList: [usageOf('2026-05-01')] } : { accountList }),
  );
  open(address);
  await screen.findByText(says);
});

test('figures name whose usage of the month is missing since its sync stopped, but no account that has none', async () => {
  const accounts = { openai: 'OpenAI', ali: 'AlibabaCloud', linode: 'Linode' };
  const accountList = Object.entries(accounts).map(([id, type]) => ({ id, type, name: id }));
  const { payment } = money(5);
  const vIzoze = accountList.map(({ id, type }) =>
    abill('2026-05', [], { id, type, name: id, payment: { ...payment, est: money(9).payment.curr } }),
  );
  const [group] = usageOf('2026-04').byGroup;
  const byAccount = [{ accountId: 'openai', accountName: 'openai', accountType: 'OpenAI', bill: money(5) }];
  fakeEngine(({ path, body }) => {
    if (path.endsWith('/ai-usage')) {
      // All of the month's usage is missing.
      const { start } = (body as { timePeriod: { start: string } }).timePeriod;
      return success({
        usageList: start < '2026-05' ? [{ timestamp: '2026-04', byGroup: [{ ...group, byAccount }] }] : [],
      });
    }
    return success(
      path.endsWith('/prov/bills') ? { dataPlane: { bills: [pbill('2026-05', vIzoze)] } } : { accountList },
    );
  });
  open();
  await screen.findByText('Bills are missing: openai');
});

test('the month of which somebody has entered the payment of OpenAI is named, but none of a cloud’s', async () => {
  const accountList = ['OpenAI', 'AlibabaCloud'].map(type => ({ id: type, type, name: type }));
  const { payment } = money(5);
  const entered = { payment: { ...payment, curr: { ...payment.curr, overridden: true } } };
  const billOf = (type: string, fields = {}) => abill('', [], { id: type, type, name: type, ...fields });
  const bills = [
    pbill('2026-04', [billOf('OpenAI'), billOf('AlibabaCloud', entered)]),
    pbill('2026-05', [billOf('OpenAI', entered), billOf('AlibabaCloud')]),
  ].map(bill => ({ ...bill, vIzoze: bill.vIzoze?.map(own => ({ ...own, timestamp: bill.timestamp })) }));
  const byAccount = accountList.map(({ id, type, name }) => ({
    accountId: id,
    accountName: name,
    accountType: type,
    bill: money(5),
  }));
  const byGroup = usageOf('').byGroup.map(group => ({ ...group, byAccount }));
  fakeEngine(({ path }) => {
    if (path.endsWith('/ai-usage')) return success({ usageList: [{ timestamp: '2026-05', byGroup }] });
    return success(path.endsWith('/prov/bills') ? { dataPlane: { bills } } : { accountList });
  });
  open('/?period=2026-Q2');
  await screen.findByText('Overridden: 2026-05');
});

test('a day of which only some accounts have bills names the other users of AI, whose bills are still to come', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-25T12:00') });
  const types = { Billed: 'OpenAI', Late: 'GCP', 'Late, without AI': 'GCP' };
  const accountList = Object.entries(types).map(([name, type]) => ({ id: name, name, type }));
  const { payment } = money(0);
  const days = ['2026-12-23', '2026-12-24'].map(day => {
    const billOf = ({ id, name, type }: (typeof accountList)[0]) => {
      const noData = day === '2026-12-24' && id !== 'Billed';
      const curr = { ...payment.curr, total: noData ? 0 : 5 };
      return abill(day, [], { id, name, type, noData, payment: { ...payment, curr, est: { ...curr, total: 5 } } });
    };
    return pbill(day, accountList.map(billOf));
  });
  const usedBy = (...accounts: string[]) =>
    accounts.map(accountId => ({ accountId, accountName: accountId, accountType: '', bill: money(5) }));
  fakeEngine(({ path, body }) => {
    if (!path.endsWith('/ai-usage')) {
      return success(path.endsWith('/prov/bills') ? { dataPlane: { bills: days } } : { accountList });
    }
    const { start } = (body as { timePeriod: { start: string } }).timePeriod;
    const byAccount = start === '2026-12-24' ? usedBy('Billed') : usedBy('Billed', 'Late');
    return success({ usageList: [{ timestamp: start, byGroup: [{ ...usageOf('').byGroup[0], byAccount }] }] });
  });
  open('/?period=2026-12-24');
  await screen.findByText('Bills still to come: Late');
});
