import { useCallback, useMemo } from 'react';
import { parsePeriod, type PeriodKey } from '#common/period.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useLastName } from '#page/api/useLastName.ts';
import { useOrganisation } from '#page/api/useOrganisation.ts';
import { wholeScopeKey } from '../days/buildAnomalyExtData.ts';
import { buildDBuckets } from './buildDBuckets.ts';

/** Part of an organisation. */
export interface AnomalyScope {
  domainId: string;
  /** "" for the whole organisation. */
  unitId: string;
  period: PeriodKey;
  currency: string;
}

/** What an organisation's anomaly view reads: its names, its first ruleset, and by that its days. */
export function useDomainAnomalies({ domainId, unitId, period, currency }: AnomalyScope) {
  const { rbacAccessId } = useGrant();
  const { start, end } = parsePeriod(period);
  const scopeId = unitId || domainId;
  const { domainName, rulesets, rulesetId } = useOrganisation(domainId);
  const days = useAsyncData(
    () =>
      BillsService.listUBillAnomaly(
        domainId,
        {
          domainId,
          ...(unitId && { unitId }),
          groupId: scopeId,
          rulesetId,
          granularity: 'daily',
          groupBy: 'unit',
          timePeriod: { start, end },
          toCurrency: currency,
        },
        rbacAccessId,
      ),
    [domainId, unitId, scopeId, rulesetId, start, end, currency, rbacAccessId],
    { enabled: domainId !== '' && rulesetId !== '' },
  );
  const plane = days.data?.data?.dataPlane;
  const bucketsOf = useCallback(
    (answer: typeof days.data | undefined) => {
      const read = answer?.data?.dataPlane;
      return read ? buildDBuckets(read, wholeScopeKey('unit'), scopeId) : [];
    },
    [scopeId],
  );
  const buckets = useMemo(() => bucketsOf(days.data), [bucketsOf, days.data]);

  const [first] = plane?.anomalies ?? [];
  const unitName = useLastName(unitId, first?.shortName || first?.fullName);
  const scopeName = unitId ? unitName || unitId : domainName;
  return { domainName, scopeName, scopeId, rulesets, rulesetId, days, buckets, bucketsOf };
}
