import { useQueries } from '@tanstack/react-query';
import { ChevronRight, X } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { AllocationService, type BoundAccount } from '#page/api/AllocationService.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { oneOfMany } from '#page/api/oneOfMany.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { Button } from '#page/components/Button.tsx';
import { Identity } from '#page/components/Identity.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { cn } from '#page/components/classNames.ts';
import { PathName } from '#page/components/PathName.tsx';
import { domainPath } from '#page/components/scopePaths.ts';
import { Spinner } from '#page/components/Spinner.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { accountKey } from '../accountKey.ts';
import { useRulesetRefresh } from '../useRulesetRefresh.ts';
import { basisLabel, basisOf } from '../basis/basisLabel.ts';
import { resScope, useLatestResourceMonth } from '../months/resourceMonth.ts';
import { type AccountInfo, displayName } from './accountInfo.ts';
import type { BoundAccounts } from './OrgOverview.tsx';

interface UnitViewProps {
  domainId: string;
  rulesetId: string;
  unit: { id: string; name: string; color: string };
  bound: BoundAccounts;
  info: AccountInfo;
  onOpen: (account: BoundAccount) => void;
  onClose: () => void;
}

/** Where the costs of one cost centre come from. */
export function UnitView({ domainId, rulesetId, unit, bound, info, onOpen, onClose }: UnitViewProps) {
  const { t } = useTranslation('bills');
  const navigate = useNavigate();
  const accounts = bound.data?.data?.list ?? [];
  const { counts, failure } = useUnitRows(domainId, rulesetId, unit.id, accounts);
  const refresh = useRulesetRefresh(domainId, rulesetId);
  const loading = bound.loading || counts.some(count => count.loading);
  const rows = counts.reduce((sum, { count = 0 }) => sum + count, 0);
  const sources = counts.filter(({ count }) => count).length;
  const error = bound.cause ?? failure;
  return (
    <div className="flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto p-3">
      <div className="flex min-h-12 shrink-0 flex-wrap items-center gap-x-3 gap-y-2 rounded-card border border-border bg-card px-3 py-2">
        <span
          className="flex max-w-full min-w-0 items-center gap-2 rounded-full px-2.5 py-1 font-semibold"
          style={{ color: unit.color, background: `${unit.color}1f` }}
        >
          <span aria-hidden className="size-2 shrink-0 rounded-full" style={{ background: unit.color }} />
          <PathName name={unit.name} />
        </span>
        <span className="tnum text-muted-foreground">
          {loading ? t('loading') : !error && t('allocation.edit.unitSummary', { rows, accounts: sources })}
        </span>
        <div className="ml-auto flex min-w-0 items-center gap-2">
          <Button
            variant="link"
            size="sm"
            className="min-w-0"
            onClick={() => void navigate(domainPath('/bills', domainId, unit.id))}
          >
            <span className="truncate">{`${t('allocation.edit.unitBills', { name: unit.name })} →`}</span>
          </Button>
          <Button variant="outline" size="sm" onClick={onClose}>
            <X aria-hidden />
            {t('allocation.edit.backToOrg')}
          </Button>
        </div>
      </div>
      {Boolean(error) && <StatePanel kind="error" variant="inline" error={error} onRetry={refresh} />}
      <div className="shrink-0 overflow-x-auto rounded-card border border-border bg-card">
        <table className="w-full">
          <thead>
            <tr className="h-7 text-left text-[11px] tracking-[0.04em] text-muted-foreground uppercase">
              <th className="px-3 font-medium">{t('allocation.edit.colAccount')}</th>
              <th className="px-3 font-medium">{t('allocation.edit.colMode')}</th>
              <th className="px-3 font-medium">{t('allocation.edit.unitRows', { name: unit.name })}</th>
              <th className="w-10" aria-label={t('allocation.edit.open')} />
            </tr>
          </thead>
          <tbody>
            {accounts.map((account, index) => {
              const { count, loading: counting } = counts[index]!;
              const canOpen = Boolean(count);
              return (
                <tr
                  key={accountKey(account)}
                  className={cn(
                    'h-12 border-t border-rule',
                    canOpen ? 'cursor-pointer hover:bg-accent/55' : 'opacity-45',
                  )}
                  onClick={() => canOpen && onOpen(account)}
                >
                  <td className="max-w-0 min-w-40 px-3">
                    <Identity
                      mark={<ProviderLogo type={info(account)?.accountType} />}
                      name={displayName(info, account)}
                      id={account.accountId}
                    />
                  </td>
                  <td className="px-3">{basisLabel(t, account)}</td>
                  <td className="tnum px-3">
                    {counting ? (
                      <Spinner />
                    ) : count ? (
                      <>
                        <b className="font-semibold">{count}</b> {t('allocation.edit.rowsUnit')}
                      </>
                    ) : (
                      '—'
                    )}
                  </td>
                  <td className="pr-3 text-right">
                    {canOpen && (
                      <button
                        type="button"
                        aria-label={t('allocation.edit.open')}
                        className="align-middle text-muted-foreground"
                      >
                        <ChevronRight aria-hidden className="size-4" />
                      </button>
                    )}
                  </td>
                </tr>
              );
            })}
          </tbody>
        </table>
      </div>
    </div>
  );
}

/** How many rows of each account have a share in a cost centre. */
function useUnitRows(domainId: string, rulesetId: string, unitId: string, accounts: readonly BoundAccount[]) {
  const latestMonth = useLatestResourceMonth();
  return useQueries({
    queries: accounts.map(account => ({
      queryKey: [
        ...qk.allocation.ruleset(domainId, rulesetId),
        'unitRows',
        unitId,
        account.accountId,
        account.rbacAccessId,
        account.mode,
        latestMonth,
      ],
      queryFn: ({ signal }) => oneOfMany(() => countRows(domainId, rulesetId, unitId, account, latestMonth), signal),
    })),
    combine: results => ({
      counts: results.map(({ data, isLoading }) => ({ count: data, loading: isLoading })),
      failure: results.find(({ data, error }) => error && data === undefined)?.error,
    }),
  });
}

async function countRows(
  domainId: string,
  rulesetId: string,
  unitId: string,
  account: BoundAccount,
  latestMonth: string,
): Promise<number> {
  const { accountId, rbacAccessId } = account;
  const answer =
    basisOf(account) === 'resource'
      ? await BillsService.listResourceBillSimple(
          accountId,
          {
            domainId,
            rulesetId,
            unitId,
            timestamp: latestMonth,
            mappingMonth: 'default',
            granularity: 'monthly',
            toCurrency: '',
            includes: { dimensions: [] },
            scope: resScope(1, 1),
          },
          rbacAccessId || undefined,
        )
      : await AllocationService.listCombos(domainId, rulesetId, {
          accountId,
          rbacAccessId,
          month: '',
          unitId,
          scope: { paginator: { page: 1, pageSize: 1 } },
        });
  return requireQuerySuccess(answer).data?.total ?? 0;
}
