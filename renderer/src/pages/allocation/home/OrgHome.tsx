import { keepPreviousData } from '@tanstack/react-query';
import { type ReactNode, useEffect, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { AllocationService } from '#page/api/AllocationService.ts';
import { BillsService } from '#page/api/BillsService.ts';
import type { Ruleset } from '#page/api/organisationCalls.ts';
import { useLastName } from '#page/api/useLastName.ts';
import { qk } from '#page/api/queryKeys.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useRead } from '#page/api/useRead.ts';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { useCurrentMonth } from '#page/components/useToday.ts';
import { accountKey, readAccountKey } from '../accountKey.ts';
import { AccountCombos } from '../editor/AccountCombos.tsx';
import type { MonthsState } from '../months/monthRules.ts';
import { unitColor } from '../units.ts';
import { useCreateUnit } from '../useCreateUnit.ts';
import { useUnits } from '../useUnits.ts';
import { displayName, infoOf } from './accountInfo.ts';
import { OrgOverview } from './OrgOverview.tsx';
import { UnitView } from './UnitView.tsx';
import { useHomeAddress } from './useHomeAddress.ts';
import { useHomeCrumbs } from './useHomeCrumbs.ts';

/** An organisation's rules: all its accounts, one cost centre, or the division of one account. */
export function OrgHome({ domainId }: { domainId: string }) {
  const { t } = useTranslation('bills');
  const { get, change } = useHomeAddress();
  const detail = useAsyncData(() => BillsService.getDomainDetail(domainId), [domainId], {
    name: ['allocation', 'domainDetail'],
  });
  const domain = detail.data?.data?.domainDetail;
  const rulesets = domain?.ruleset ?? [];
  const ruleset = rulesets.find(({ id }) => id === get('ruleset')) ?? rulesets[0];
  const name = useLastName(domainId, domain?.domainName) || domainId;
  const unknownRuleset = rulesets.length > 0 && get('ruleset') !== '' && ruleset?.id !== get('ruleset');
  useEffect(() => {
    if (unknownRuleset) change({ ruleset: '' }, { replace: true });
  }, [unknownRuleset, change]);

  useTabMeta({
    title: name,
    subtitle: ruleset?.name ?? '',
    kind: t('tabMeta.allocation'),
    icon: { type: 'domain', name },
    fields: [
      { label: t('allocation.domainName'), value: name },
      { label: t('allocation.ruleset'), value: ruleset?.name ?? '—' },
    ],
  });
  if (ruleset) return <RulesetHome key={ruleset.id} domainId={domainId} domainName={name} ruleset={ruleset} />;
  return (
    <WithoutRuleset domainName={name}>
      {detail.loading ? (
        <LoadingState label={t('loading')} />
      ) : domain ? (
        <StatePanel title={t('allocation.noRuleset')} onRetry={detail.refresh} />
      ) : (
        <QueryErrorState error={detail.cause} description={detail.error} onRetry={detail.refresh} />
      )}
    </WithoutRuleset>
  );
}

/** Its own breadcrumb leads away from an organisation that shows nothing. */
function WithoutRuleset({ domainName, children }: { domainName: string; children: ReactNode }) {
  const { get } = useHomeAddress();
  const account = get('account');
  useHomeCrumbs({
    domainName,
    unitName: get('unit'),
    accountName: account && readAccountKey(account).accountId,
  });
  return <div className="flex min-h-0 flex-1 flex-col p-3">{children}</div>;
}

const NO_MONTHS: MonthsState = {};

interface RulesetHomeProps {
  domainId: string;
  domainName: string;
  ruleset: Ruleset;
}

function RulesetHome({ domainId, domainName, ruleset }: RulesetHomeProps) {
  const { t } = useTranslation('bills');
  const { get, change } = useHomeAddress();
  const [account, unitId, month] = [get('account'), get('unit'), get('month')];
  const unitList = useUnits(domainId);
  const { units } = unitList;
  const thisMonth = useCurrentMonth();
  const status = useAsyncData(() => BillsService.listAccountBillStatus(thisMonth), [thisMonth], {
    name: ['allocation', 'billStatus'],
  });
  const listMonth = account ? month : '';
  const bound = useRead({
    queryKey: qk.allocation.accounts(domainId, ruleset.id, listMonth),
    queryFn: async () => requireQuerySuccess(await AllocationService.listAccounts(domainId, ruleset.id, listMonth)),
    // The open editor stays while the accounts of another month are read.
    placeholderData: keepPreviousData,
  });
  const months = useAsyncData(() => AllocationService.listMonths(domainId, ruleset.id), [domainId, ruleset.id], {
    name: qk.allocation.months(domainId, ruleset.id),
  });
  const createUnit = useCreateUnit(domainId);
  const statusList = status.data?.data?.statusList;
  const info = useMemo(() => infoOf(statusList ?? []), [statusList]);
  const unitName = useLastName(unitId, units.find(({ id }) => id === unitId)?.name) || unitId;
  const opened = account ? readAccountKey(account) : undefined;

  useHomeCrumbs({ domainName, unitName, accountName: opened ? displayName(info, opened) : '' });

  if (opened) {
    const entry = info(opened);
    const listed = bound.data?.data?.list?.find(each => accountKey(each) === accountKey(opened));
    // Without the accounts' basis, the cost centres and the locks nobody could tell what may be changed.
    const needed = [bound, unitList, months];
    if (needed.some(({ loading }) => loading)) return <LoadingState label={t('loading')} />;
    const missing = needed.filter(({ data }) => data === null);
    if (missing[0]) {
      const retry = () => Promise.all(missing.map(({ refresh }) => refresh()));
      return <QueryErrorState error={missing[0].cause} onRetry={retry} className="m-3 w-auto" />;
    }
    return (
      <AccountCombos
        key={account}
        domain={{ id: domainId, name: domainName }}
        rulesetId={ruleset.id}
        basis={listed ?? { ...opened, mode: 'dim' }}
        account={{ id: opened.accountId, name: entry?.accountName ?? '', type: entry?.accountType ?? '' }}
        month={month}
        setMonth={next => change({ month: next })}
        monthsState={months.data?.data ?? NO_MONTHS}
        units={units}
        onCreateUnit={createUnit}
        unitFilter={unitId}
        setUnitFilter={next => change({ unit: next })}
      />
    );
  }
  if (unitId) {
    return (
      <UnitView
        domainId={domainId}
        rulesetId={ruleset.id}
        unit={{ id: unitId, name: unitName, color: unitColor(units, unitId) }}
        bound={bound}
        info={info}
        onOpen={chosen => change({ account: accountKey(chosen) })}
        onClose={() => change({ unit: '' })}
      />
    );
  }
  return (
    <OrgOverview
      domain={{ id: domainId, name: domainName }}
      ruleset={ruleset}
      bound={bound}
      status={status}
      info={info}
      tab={get('tab')}
      onChange={change}
    />
  );
}
