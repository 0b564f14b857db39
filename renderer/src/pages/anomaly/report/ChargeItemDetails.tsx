/*
 * Lists the charge items of a contributor or account with their usage and cost changes, and opens
 * the usage history of one of them. `ChargeItemDetails` holds which item is chosen; a row only
 * reports that it was pressed. The history needs an account id, so in a context without one the
 * choice does no more than mark the row.
 */
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ContributorChargeItem } from '#page/api/anomalySubscription.ts';
import { cn } from '#page/components/classNames.ts';
import type { ChargeType } from '../days/anomalyRange.ts';
import type { AnomalyCauseContext } from './AnomalyCauseContext.ts';
import { ChangeAmount } from './ChangeAmount.tsx';
import { usageChange } from './changeText.ts';
import { Fact } from './Fact.tsx';
import { UsageHistory } from './UsageHistory.tsx';
import { chargeItemIdentity } from './usageHistoryRequest.ts';

/**
 * What the parts of a report hand down unchanged, from a section to the usage history at the
 * bottom. `day` is the flagged day, with which the history ends.
 */
export interface ReportDay {
  ctx: AnomalyCauseContext;
  day: string;
  chargeType: ChargeType;
}

interface ChargeItemDetailsProps extends ReportDay {
  /** The service, cost centre or account that the items belong to. */
  owner: string;
  items: readonly ContributorChargeItem[];
}

/** What changed within one contributor. The chosen item also shows its use over the last days. */
export function ChargeItemDetails({ owner, items, ...report }: ChargeItemDetailsProps) {
  // The first item starts out chosen, and choosing another moves the mark, so one history at most
  // is mounted per list.
  const [active, setActive] = useState(0);
  return (
    <ul className="flex flex-col gap-1">
      {items.map((item, index) => {
        const isActive = index === active;
        return (
          <li
            key={index}
            className={cn(
              'overflow-hidden rounded-control border',
              isActive ? 'border-border bg-foreground/3' : 'border-transparent',
            )}
          >
            <ItemRow pressed={isActive} onPress={items.length > 1 ? () => setActive(index) : undefined}>
              <ItemFacts item={item} owner={owner} />
            </ItemRow>
            {isActive && report.ctx.accountId && (
              <div className="border-t border-rule">
                <UsageHistory {...report} item={item} service={item.service || owner} />
              </div>
            )}
          </li>
        );
      })}
    </ul>
  );
}

interface ItemRowProps {
  /**
   * Marks the chosen row, and is announced only where the row is a button.
   */
  pressed: boolean;
  /** Absent where there is nothing to choose from. */
  onPress: (() => void) | undefined;
  children: ReactNode;
}

/**
 * A single item gets a plain block in place of a button, as there is no other to switch to. Both
 * forms share the same grid, so the columns look alike either way.
 */
function ItemRow({ pressed, onPress, children }: ItemRowProps) {
  const look = 'grid w-full grid-cols-[minmax(0,1fr)_minmax(0,auto)_auto] items-start gap-x-6 px-3 py-2 text-left';
  if (!onPress) return <div className={look}>{children}</div>;
  return (
    <button
      type="button"
      aria-pressed={pressed}
      className={cn(look, 'transition-colors duration-150 hover:bg-accent')}
      onClick={onPress}
    >
      {children}
    </button>
  );
}

function ItemFacts({ item, owner }: { item: ContributorChargeItem; owner: string }) {
  const { t } = useTranslation('bills');
  // Without a charge item of its own, the entry's combined name is taken apart: "Logs ➜
  // CloudWatch" shows "Logs". `owner` affects only the service half, which isn't used here.
  const name = item.chargeItem || chargeItemIdentity(item.name, owner).chargeItem;
  return (
    <>
      <Fact label={t('anomaly.causeChargeItem')}>
        <span className="wrap-anywhere">{name}</span>
        {item.service && <span className="text-[11px] leading-4 text-muted-foreground">{item.service}</span>}
      </Fact>
      <Fact label={t('anomaly.causeUsageChange')} className="text-right">
        <span className="tnum text-caption leading-5 wrap-anywhere">
          {item.usageAnomaly ? usageChange(item.usageAnomaly, item.usageUnit) : '—'}
        </span>
      </Fact>
      <Fact label={t('anomaly.causeCostChange')} className="min-w-20 items-end text-right">
        <ChangeAmount value={item.anomalyAmount} small subtle />
      </Fact>
    </>
  );
}
