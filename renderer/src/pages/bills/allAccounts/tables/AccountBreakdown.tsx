import type { ComponentProps } from 'react';
import { buildBillIncludes } from '#common/billFilters.ts';
import { expectsMore, supportsDailyCostData } from '#common/estimates.ts';
import { parsePeriod, type PeriodKey } from '#common/period.ts';
import { useABillsSpan } from '#page/api/useABillsSpan.ts';
import { useComparedABill } from '#page/billParts/aggregate/useComparedABill.ts';
import { useToday } from '#page/components/useToday.ts';
import { ABillGroupTable } from '../../account/ABillGroupTable.tsx';

interface AccountBreakdownProps extends ComponentProps<typeof ABillGroupTable> {
  /** A month or a day. */
  period: PeriodKey;
}

/** The groups of one account's bill, compared as in the account's own explorer. */
export function AccountBreakdown({ period, ...table }: AccountBreakdownProps) {
  const { account, abill, groupBy, currency, filterDimensions, filterTags } = table;
  const pk = parsePeriod(period);
  const question = { groupBy, includes: buildBillIncludes(filterDimensions, filterTags), toCurrency: currency };
  const today = useToday();
  const isOpen = pk.kind === 'month' && (period === today.slice(0, 7) || expectsMore(abill));
  const hasDays = supportsDailyCostData(account.type);
  const request = { ...question, skipRows: true };
  const days = useABillsSpan(account.id, request, pk.start, pk.end, 'daily', undefined, isOpen && hasDays);
  const viewType = pk.kind === 'day' ? 'smbd' : 'smb';
  const compared = useComparedABill(account.id, question, abill, days.data, { viewType, pk }, hasDays);
  return <ABillGroupTable {...table} abill={compared ?? abill} />;
}
