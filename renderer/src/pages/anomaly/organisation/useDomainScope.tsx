import { ExternalLink } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useTabs } from '#page/app/context/TabsContext.tsx';
import { periodParams } from '#page/billParts/address/periodParams.ts';
import { useViewAddress } from '#page/billParts/address/useViewAddress.ts';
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
  const addressOf = useViewAddress();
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
    const openDay = (data: AnomalyExtData, day: string) => {
      const id = idOf(data);
      const path = domainPath('/bills', domainId, id === domainId ? '' : id, rbacAccessId);
      open(addressOf(path, { ...periodParams(day), currency, tab: null }));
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
      rowMenuExtra: (data, { bill }) => (
        <DropdownMenuItem onSelect={() => openDay(data, bill.timestamp)}>
          <ExternalLink aria-hidden className="text-muted-foreground" />
          {t('allocation.openDayTab', { day: bill.timestamp })}
        </DropdownMenuItem>
      ),
    };
  }, [domainId, unitId, rulesetId, currency, rbacAccessId, open, addressOf, t]);
}
