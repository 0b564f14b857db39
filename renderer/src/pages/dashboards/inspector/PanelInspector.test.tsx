/*
 * Runs the whole inspector against a fake engine and watches what becomes of the panel in the
 * editor. Each test opens it through inspect with some fields of a data source, works the pickers
 * as a user would, and reads the panel through panelNow. Since answers and title changes come in
 * later, most checks wait for the value they expect.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useEffect } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { NEW_DASHBOARD_ID } from '#page/api/DashboardService.ts';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import { createNewPanel, type DashboardPanel } from '../DashboardPanel.ts';
import { DashboardEditorProvider, useDashboardEditor } from '../editor/DashboardEditor.tsx';
import { OpenDashboard } from '../editor/OpenDashboard.ts';
import type { PanelDataSource } from '../panelDataSource.ts';
import { source } from '../panelFixtures.ts';
import { PanelInspector } from './PanelInspector.tsx';

// The query client is shared by the tests, so answers kept from one would be served to the next.
// The tests find pickers and options by their English names.
beforeEach(async () => {
  queryClient.clear();
  await i18n.changeLanguage('en');
});

/**
 * By the last part of a call's path; a call that isn't listed gets an empty object. The "r1" of
 * the shared account is a grant, that of the ruleset list a ruleset.
 */
const answers: Record<string, unknown> = {
  account: {
    accountList: [
      { id: 'a1', name: 'Shop', type: 'AWS' },
      { id: 'a2', name: 'Lab', type: 'AWS' },
    ],
  },
  targets: { userTargets: { sharedAccounts: [{ accountId: 'a3', accountName: 'Research', rbacAccessId: 'r1' }] } },
  dims: { groupDimList: [{ groupBy: 'service', groups: [{ key: 'CDN' }, { key: 'VM' }] }] },
  usage: { usageList: [{ byService: [{ serviceName: 'CDN', chargeItemList: [{ name: 'Traffic' }] }] }] },
  domain: { domainList: [{ id: 'd1', name: 'Company' }] },
  ruleset: { list: [{ id: 'r1' }, { id: 'r2' }] },
};

/** Opens the inspector on a panel; says what has become of it. `failing`: the call that doesn't answer. */
function inspect(fields: Partial<PanelDataSource>, { failing }: { failing?: string } = {}) {
  // The failing call is matched by the same last part of the path, and the others still answer.
  const engine = fakeEngine(({ path }) => {
    const call = path.split('/').at(-1)!;
    if (call === failing) return { status: 500, data: { code: 1, error: { message: 'No connection' } } };
    return success(answers[call] ?? {});
  });
  // Written by an effect after each change. Tests get a function that reads it, since the
  // variable's value at the time of return would soon be out of date.
  let panel: DashboardPanel | null = null;
  const panelNow = vi.fn(() => panel);
  function Page() {
    const { currentPanel, setCurrentPanel } = useDashboardEditor();
    // Depends only on the setter, so the panel is put in place at the start and the changes a test
    // makes aren't overwritten.
    useEffect(() => setCurrentPanel({ ...createNewPanel(1, []), dataSource: source(fields) }), [setCurrentPanel]);
    useEffect(() => {
      panel = currentPanel;
    }, [currentPanel]);
    return <PanelInspector open isNew onClose={vi.fn()} onDone={vi.fn()} />;
  }
  render(
    <QueryClientProvider client={queryClient}>
      <DashboardEditorProvider dashboard={new OpenDashboard('', NEW_DASHBOARD_ID)}>
        <Page />
      </DashboardEditorProvider>
    </QueryClientProvider>,
  );
  return { ...engine, panelNow };
}

async function choose(picker: string, option: RegExp) {
  const user = userEvent.setup();
  await user.click(await screen.findByRole('combobox', { name: picker }));
  await user.click(await screen.findByRole('option', { name: option }));
}

/** In a picker that can be searched. */
async function find(picker: string, entry: RegExp) {
  const user = userEvent.setup();
  await user.click(await screen.findByRole('button', { name: picker }));
  await user.click(await screen.findByRole('button', { name: entry }));
}

// The account is all that is given at first. After the change of kind, the first service and its
// first charge item are filled in.
test('a change of kind keeps the account; what is missing is chosen, and the title follows until one is typed', async () => {
  const { panelNow } = inspect({ accountId: 'a1' });
  await waitFor(() => expect(panelNow()?.title).toBe('Shop · Account total cost · Payment (cash)'));
  await choose('Data type', /single/);
  await waitFor(() => expect(panelNow()?.title).toBe('Shop · CDN · Traffic'));
  expect(panelNow()?.dataSource).toMatchObject({ accountId: 'a1', serviceName: 'CDN', chargeItemName: 'Traffic' });

  // Clearing the field is typing too: titleAuto becomes false, and the next change of kind leaves
  // the title empty.
  await userEvent.clear(screen.getByRole('textbox', { name: 'Title' }));
  await choose('Data type', /All accounts/);
  expect(panelNow()).toMatchObject({ title: '', titleAuto: false, dataSource: { type: 'pBills' } });
});

// The account "a9" and its grant are left over from an earlier choice and must both be emptied
// once a domain is picked.
test('an organisation is shown by its first ruleset, and without the grant of what was shown before', async () => {
  const { panelNow, requests } = inspect({ type: 'dBills', accountId: 'a9', rbacAccessId: 'rta-1' });
  await find('Domain', /Company/);
  await waitFor(() => expect(panelNow()?.dataSource.rulesetId).toBe('r1'));
  expect(panelNow()?.dataSource).toMatchObject({ domainId: 'd1', rbacAccessId: '', accountId: '' });
  // The rulesets are asked for without any headers, as the old grant no longer applies.
  expect(requests.find(({ path }) => path.endsWith('/ruleset'))?.headers).toBeUndefined();
});

// "Old" isn't among the services that the engine lists, which are CDN and VM.
test('a stored service without costs in these days stays, until another account is chosen', async () => {
  const { panelNow } = inspect({
    type: 'chargeItemUsage',
    accountId: 'a1',
    serviceName: 'Old',
    chargeItemName: 'Hours',
  });
  await userEvent.click(await screen.findByRole('button', { name: 'Service' }));
  // Waits until the list is there. Without this the next check could pass before the loaded
  // services had a chance to replace the stored one.
  await screen.findByRole('button', { name: 'CDN' });
  await userEvent.keyboard('{Escape}');
  expect(panelNow()?.dataSource).toMatchObject({ serviceName: 'Old', chargeItemName: 'Hours' });
  await find('Account', /Lab/);
  await waitFor(() =>
    expect(panelNow()?.dataSource).toMatchObject({ accountId: 'a2', serviceName: 'CDN', chargeItemName: 'Traffic' }),
  );
});

// "Research" comes from the shared targets and not from the user's own accounts, so the title has
// to look in both.
test('a panel is named after the shared account that it shows', async () => {
  const { panelNow } = inspect({ accountId: 'a1' });
  await waitFor(() => expect(panelNow()?.title).toMatch(/^Shop/));
  await find('Account', /Research/);
  await waitFor(() => expect(panelNow()?.title).toMatch(/^Research/));
});

// The account id matches the shared account, but the stored grant doesn't, so the picker shows
// nothing as chosen until the account is picked again.
test('a panel whose share was renewed takes the new one', async () => {
  const { panelNow } = inspect({ accountId: 'a3', rbacAccessId: 'withdrawn' });
  expect((await screen.findByRole('button', { name: 'Account' })).textContent).toBe('Select an account');
  await find('Account', /Research/);
  await waitFor(() => expect(panelNow()?.dataSource.rbacAccessId).toBe('r1'));
  expect(screen.getByRole('button', { name: 'Account' }).textContent).toBe('Research');
});

// The error has to be on screen before the service is checked, since only then is it certain that
// the failure didn't clear or replace it.
test('services that cannot be read are no empty list, and leave the panel alone', async () => {
  const { panelNow } = inspect({ type: 'chargeItemBills', accountId: 'a1', serviceName: 'Old' }, { failing: 'dims' });
  expect(await screen.findAllByText(/No connection/)).not.toHaveLength(0);
  expect(panelNow()?.dataSource.serviceName).toBe('Old');
});
