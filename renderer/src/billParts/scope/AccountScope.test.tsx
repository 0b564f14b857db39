/*
 * Renders AccountScope under two grants for the same account, one limited by attributes and one
 * not, and checks the partial mark, the filters in force and the account title for each. The grant
 * in the context is all that changes between the two renders.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { GrantContext } from '#page/api/GrantContext.tsx';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import { AccountScope } from './AccountScope.tsx';
import { useAccountTitle, useFiltersInForce } from './sharedPart.ts';

beforeAll(() => i18n.changeLanguage('en'));
// The query client outlives a test, so its cache is emptied to keep replies from carrying over.
beforeEach(() => queryClient.clear());

test('an account that is shared in part doesn’t pass for all of it', async () => {
  const attributes = { dimensions: [{ key: 'service', values: ['ECS'] }], tag: { key: 'team', values: ['logistics'] } };
  const whole = { rbacAccessId: 'whole', accountId: 'a1', accountName: 'Shop', attributes: {} };
  // Both targets share the account id; only `rbacAccessId` tells them apart.
  fakeEngine(() =>
    success({ userTargets: { sharedAccounts: [whole, { ...whole, rbacAccessId: 'part', attributes }] } }),
  );
  let told: string[] = [];
  let title = '';
  // Hooks need a component below the providers, so this one copies their results out on each
  // render.
  function AgentIsTold() {
    told = useFiltersInForce({ filterDimensions: [{ key: 'region', values: ['eu'] }], filterTags: null });
    title = useAccountTitle({ id: 'a1', name: 'Shop' });
    return null;
  }
  const scopeBy = (rbacAccessId: string) => (
    <QueryClientProvider client={queryClient}>
      <GrantContext value={{ rbacAccessId, isShared: true }}>
        <AccountScope account={{ id: 'a1', name: 'Shop', type: 'AlibabaCloud' }} />
        <AgentIsTold />
      </GrantContext>
    </QueryClientProvider>
  );
  const { rerender } = render(scopeBy('part'));
  // Waits for the shared accounts to arrive; the checks below rely on that.
  const mark = await screen.findByTitle('Service: ECS · Tag team: logistics');
  expect(mark.textContent).toBe('Partial data');
  expect(told).toEqual(['Service: ECS', 'Tag team: logistics', 'Region: eu']);
  // Its tab is told apart from that of the whole.
  expect(title).toBe('ECS (Service) · logistics (Tag team) · Shop');
  rerender(scopeBy('whole'));
  expect(screen.queryByText('Partial data')).toBeNull();
  expect(told).toEqual(['Region: eu']);
  expect(title).toBe('Shop');
});
