import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { MemoryRouter, Route, Routes } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ShownTabContext } from '#page/app/context/TabsContext.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { DataManagementTab } from './DataManagementTab.tsx';
import { defaultManageType, manageTypesFor } from './manageTypes.ts';

beforeEach(async () => {
  await i18n.changeLanguage('en');
  queryClient.clear();
  // jsdom lays nothing out: there is room for the wide form.
  vi.spyOn(Element.prototype, 'clientWidth', 'get').mockReturnValue(1000);
  return () => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  };
});

test.each([
  { type: 'CustomCloud', offers: 'edit' },
  { type: 'Custom', offers: 'override discount lock clear cron' },
  { type: 'ECloudValley', offers: 'override discount lock clear upload' },
  { type: 'GCP', offers: 'override discount lock clear reseller cron' },
  { type: 'AlibabaCloud', offers: 'override discount lock clear cron api' },
  { type: 'Cloudflare', offers: 'override discount lock clear cron cdnPricing' },
])('$type offers $offers, the first at once', ({ type, offers }) => {
  const ids = manageTypesFor(type).map(({ id }) => id);
  expect(ids.join(' ')).toBe(offers);
  expect(defaultManageType(type)).toBe(ids[0]);
});

const SHOP = { id: 'a1', name: 'Shop', type: 'GCP', currency: 'USD' };
const OFFICE = { ...SHOP, id: 'a2', name: 'Office' };

/** `kept`: by the tab. */
function open(path: string, account: object = SHOP, kept = new Map<string, unknown>()) {
  const groups = [{ origin: { groupKey: { key: 'EC2' }, currency: 'USD' } }];
  const engine = fakeEngine(({ path: asked }) => {
    if (asked.endsWith('/override/list')) return success({ override: { groups } });
    if (asked.endsWith('/prov/account')) return success({ accountList: [account, OFFICE] });
    if (asked.endsWith('/a2')) return success({ account: OFFICE });
    return success(asked.endsWith('/a1') ? { account } : {});
  });
  const { unmount } = render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <MemoryRouter initialEntries={[path]}>
          <ShownTabContext value={{ activeId: 'tab', setMeta: () => undefined, kept }}>
            <Routes>
              <Route path="/bills/account/:accountId?" element={<DataManagementTab />} />
            </Routes>
          </ShownTabContext>
        </MemoryRouter>
      </ToastProvider>
    </QueryClientProvider>,
  );
  return { ...engine, unmount };
}

const shown = async () => {
  await screen.findByRole('radiogroup', { name: 'Data management' });
  return screen.getByRole('radio', { checked: true }).textContent;
};

test.each([
  { manage: 'lock', type: 'GCP', section: 'Bill lock' },
  { manage: 'upload', type: 'GCP', section: 'Amount override' },
  { manage: 'discount', type: 'CustomCloud', section: 'Edit' },
])('an address that asks a $type account for "$manage" shows "$section"', async ({ manage, type, section }) => {
  open(`/bills/account/a1?manage=${manage}`, { id: 'a1', name: 'Shop', type, currency: 'USD' });
  expect(await shown()).toBe(section);
});

test('the month of the overrides is kept while another section is open', async () => {
  const { requests } = open('/bills/account/a1');
  const month = () => screen.getByRole('button', { name: 'Billing cycle' });
  await shown();
  fireEvent.click(month());
  fireEvent.click(screen.getByRole('button', { name: 'Previous year' }));
  fireEvent.click(screen.getByRole('button', { name: 'Feb' }));
  const picked = month().textContent;
  expect(picked).toContain('Feb');

  fireEvent.click(screen.getByRole('radio', { name: 'Discount rules' }));
  expect(screen.queryByRole('button', { name: 'Billing cycle' })).toBeNull();
  fireEvent.click(screen.getByRole('radio', { name: 'Amount override' }));
  expect(month().textContent).toBe(picked);
  await waitFor(() =>
    expect(requests.at(-1)?.body).toMatchObject({ month: expect.stringMatching(/-02$/), groupBy: 'service' }),
  );
});

test('amounts are overridden in the running month, at first', async () => {
  vi.useFakeTimers({ now: new Date('2027-01-05T12:00:00'), toFake: ['Date'] });
  open('/bills/account/a1');
  expect((await screen.findByRole('button', { name: 'Billing cycle' })).textContent).toBe('Jan 2027');
});

test('amounts that were typed are there again after another page of the tab', async () => {
  const tab = new Map<string, unknown>();
  const field = () => screen.findByRole<HTMLInputElement>('textbox', { name: 'Override · EC2' });
  const { unmount } = open('/bills/account/a1', SHOP, tab);
  fireEvent.input(await field(), { target: { value: '12' } });
  unmount();
  const again = open('/bills/account/a1', SHOP, tab);
  expect((await field()).value).toBe('12');
  again.unmount();
  open('/bills/account/a1');
  expect((await field()).value).toBe('');
});

test('without an account there is nothing to ask for', () => {
  const { requests } = open('/bills/account');
  screen.getByText('Page not found');
  expect(requests).toEqual([]);
});
