import { useTranslation } from 'react-i18next';
import type { UBill } from '#common/billRecords.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { serviceRows } from '../aggregate/billRows.ts';
import { ExplorerLink } from '../aggregate/ExplorerLink.tsx';
import { CompositionCard } from '../overview/CompositionCard.tsx';
import { DetailLine } from '../overview/DetailLine.tsx';
import { allocatedBills } from './allocatedBills.ts';

interface Line {
  key: string;
  name: string;
  amount: number;
}

const TOP = 5;
const top = (lines: readonly Line[]) =>
  lines
    .filter(({ amount }) => amount > 0)
    .toSorted((one, other) => other.amount - one.amount)
    .slice(0, TOP);

/** The dearest cost centres, accounts and services, and what is behind each. */
export function DBillBreakdownCards({ bill, onExplore }: { bill: UBill; onExplore: () => void }) {
  const { t } = useTranslation('bills');
  const { currency } = bill;
  const byResource = t('allocation.byResource');
  const accounts = allocatedBills(bill, byResource);
  const units = bill.children ?? [];
  const card = { total: bill.payment.curr.total, currency, empty: t('allocation.noData') };
  const list = (lines: readonly Line[]) =>
    top(lines).map(({ key, ...line }) => <DetailLine key={key} {...line} currency={currency} />);
  const accountLines = (unit: UBill): Line[] =>
    allocatedBills(unit, byResource).map(({ id, name, payment }) => ({ key: id, name, amount: payment.curr.total }));

  const unitCard = units.length > 0 && (
    <CompositionCard
      {...card}
      title={t('allocation.viewByUnit')}
      count={units.length}
      rows={units.map(unit => ({
        key: unit.id,
        name: unit.shortName || unit.fullName,
        amount: unit.payment.curr.total,
        detailTitle: t('pbill.byAccount'),
        details: list(accountLines(unit)),
      }))}
    />
  );
  return (
    <div className="@container">
      <div className="grid gap-3 *:min-w-0 @min-[1080px]:auto-cols-fr @min-[1080px]:grid-flow-col">
        {unitCard}
        <CompositionCard
          {...card}
          title={t('allocation.viewByAccount')}
          count={accounts.length}
          rows={accounts.map(account => ({
            key: account.id,
            name: account.name,
            icon: <ProviderLogo type={account.type} size="xs" />,
            amount: account.payment.curr.total,
            detailTitle: t('pbill.topServices'),
            details: list(
              (account.groups ?? []).map(({ groupKey, payment }, index) => ({
                key: `${groupKey.key} ${index}`,
                name: groupKey.key || groupKey.desc || '—',
                amount: payment.curr.total,
              })),
            ),
          }))}
        />
        <CompositionCard
          {...card}
          title={t('allocation.viewByGroup')}
          rows={serviceRows(accounts).map(({ type, service, parts, money }) => ({
            key: `${type} ${service}`,
            name: service,
            icon: <ProviderLogo type={type} size="xs" />,
            amount: money.payment.curr.total,
            detailTitle: t('pbill.byAccount'),
            details: list(
              parts.map(part => ({ key: part.bill.id, name: part.bill.name, amount: part.group.payment.curr.total })),
            ),
          }))}
        />
      </div>
      <div className="mt-3 flex">
        <ExplorerLink onExplore={onExplore} />
      </div>
    </div>
  );
}
