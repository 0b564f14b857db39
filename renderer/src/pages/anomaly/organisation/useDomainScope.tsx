import { ExternalLink } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useTabs } from '#page/app/context/TabsContext.tsx';
import { DropdownMenuItem } from '#page/components/DropdownMenu.tsx';
import { domainPath } from '#page/components/scopePaths.ts';
import type { AnomalyViewScope } from '../column/AnomalyViewScope.ts';
import type { AnomalyExtData } from '../days/buildAnomalyExtData.ts';
import { DetailModal } from './DetailModal.tsx';
import { EditParamsModal } from './EditParamsModal.tsx';

interface DomainScope {
  domainId: string;
  unitId: string;
  rulesetId: string;
  currency: string;
}

/** How the columns deal with an organisation in the place of an account. */
export function useDomainScope({ domainId, unitId, rulesetId, currency }: DomainScope): AnomalyViewScope {
  const { t } = useTranslation('bills');
  const { rbacAccessId } = useGrant();
  const { open } = useTabs();
  return useMemo(() => {
    const idOf = (data: AnomalyExtData) => data.groupId ?? (unitId || domainId);
    const dayRequest = (data: AnomalyExtData, billType: Metric, day: string, webhookId: string) => ({
      webhookId,
      granularity: 'daily',
      groupBy: 'unit',
      groupId: idOf(data),
      domainId,
      unitId,
      rulesetId,
      billType,
      timePeriod: { start: day, end: day },
      toCurrency: currency,
    });
    const openDay = (day: string) => {
      const params = new URLSearchParams({ type: 'smbd', day, currency });
      if (rulesetId) params.set('ruleset', rulesetId);
      if (rbacAccessId) params.set('grant', rbacAccessId);
      open(`${domainPath('/bills', domainId, unitId)}?${params}`);
    };
    return {
      causeCtx: (data, billType) => ({
        accountId: '',
        granularity: 'daily',
        groupBy: 'unit',
        billType,
        currency,
        billIncludes: { dimensions: [] },
        scopeKey: [domainId, unitId, rulesetId, idOf(data)].join('/'),
        loadCause: day =>
          BillsService.getUBillAnomalyRootCause(domainId, dayRequest(data, billType, day, ''), rbacAccessId),
      }),
      send: async (data, { bill }, billType, channelId) => {
        const request = dayRequest(data, billType, bill.timestamp, channelId);
        const answer = await BillsService.notifyUBillAnomaly(domainId, request, rbacAccessId);
        if (answer.code !== 0) throw new Error(answer.error?.message || t('anomaly.sendFailed'));
      },
      renderDetail: ({ data, ...day }) => (
        <DetailModal {...day} currency={currency} domainId={domainId} groupId={idOf(data)} rulesetId={rulesetId} />
      ),
      renderEditParams: editor => (
        <EditParamsModal {...editor} domainId={domainId} rulesetId={rulesetId} groupId={idOf(editor.data)} />
      ),
      rowMenuExtra: ({ bill }) => (
        <DropdownMenuItem onSelect={() => openDay(bill.timestamp)}>
          <ExternalLink aria-hidden className="text-muted-foreground" />
          {t('allocation.openDayTab', { day: bill.timestamp })}
        </DropdownMenuItem>
      ),
    };
  }, [domainId, unitId, rulesetId, currency, rbacAccessId, open, t]);
}
