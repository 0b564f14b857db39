import { QueryClientProvider } from '@tanstack/react-query';
import { render, screen } from '@testing-library/react';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { fakeEngine, success } from '#page/api/fakeEngine.ts';
import { GrantContext } from '#page/api/GrantContext.tsx';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import { AccountScope } from './AccountScope.tsx';
import { useFiltersInForce } from './sharedPart.ts';

beforeAll(() => i18n.changeLanguage('en'));
beforeEach(() => queryClient.clear());

test('an account that is shared in part doesn’t pass for all of it', async () => {
  const attributes = { dimensions: [{ key: 'service', values: ['ECS'] }], tag: { key: 'team', values: ['logistics'] } };
  const whole = { rbacAccessId: 'whole', accountId: 'a1', attributes: {} };
  fakeEngine(() =>
    success({ userTargets: { sharedAccounts: [whole, { rbacAccessId: 'part', accountId: 'a1', attributes }] } }),
  );
  let told: string[] = [];
  function AgentIsTold() {
    told = useFiltersInForce({ filterDimensions: [{ key: 'region', values: ['eu'] }], filterTags: null });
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
  const mark = await screen.findByTitle('Service: ECS · Tag team: logistics');
  expect(mark.textContent).toBe('Partial data');
  expect(told).toEqual(['Service: ECS', 'Tag team: logistics', 'Region: eu']);
  rerender(scopeBy('whole'));
  expect(screen.queryByText('Partial data')).toBeNull();
  expect(told).toEqual(['Region: eu']);
});
