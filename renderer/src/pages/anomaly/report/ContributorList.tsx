/*
 * Draws the contributors to a day's change as a list that opens one entry at a time.
 * `ContributorList` keeps the index of the open entry, and each `Contributor` gets its state and a
 * toggle from there. An open entry shows its accounts if it has any, else its charge items, else
 * just its change in usage.
 */
import { ChevronRight } from 'lucide-react';
import { useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { percentText } from '#common/percentText.ts';
import type { AnomalyContributor } from '#page/api/anomalySubscription.ts';
import { cn } from '#page/components/classNames.ts';
import { AccountBreakdown } from './AccountBreakdown.tsx';
import { ChangeAmount } from './ChangeAmount.tsx';
import { usageChange } from './changeText.ts';
import { ChargeItemDetails, type ReportDay } from './ChargeItemDetails.tsx';
import { Fact } from './Fact.tsx';

interface ContributorListProps extends ReportDay {
  contributors: readonly AnomalyContributor[];
  emptyText: string;
}

/** What drove a day's change, in the engine's order. One entry is open at a time. */
export function ContributorList({ contributors, emptyText, ...report }: ContributorListProps) {
  // Undefined while all entries are closed, as at the start. With entry 2 open, a press on 2
  // closes it, while a press on 3 opens 3 and so closes 2.
  const [open, setOpen] = useState<number>();
  if (contributors.length === 0) {
    return (
      <p className="rounded-card border border-dashed border-border px-4 py-6 text-center text-muted-foreground">
        {emptyText}
      </p>
    );
  }
  return (
    <ul className="overflow-hidden rounded-card border border-border">
      {contributors.map((contributor, index) => (
        <Contributor
          key={index}
          {...report}
          contributor={contributor}
          expanded={index === open}
          onToggle={() => setOpen(index === open ? undefined : index)}
        />
      ))}
    </ul>
  );
}

interface ContributorProps extends ReportDay {
  contributor: AnomalyContributor;
  expanded: boolean;
  /**
   * Asks the list to open or close this entry; the entry holds no state of its own for that.
   */
  onToggle: () => void;
}

function Contributor({ contributor, expanded, onToggle, ...report }: ContributorProps) {
  const { t } = useTranslation('bills');
  // Ties the button to its panel for assistive technology. The button refers to the id only while
  // expanded, since the panel isn't in the document otherwise.
  const panelId = useId();
  const { name, anomalyAmount, contributionPct, usageAnomaly, usageUnit } = contributor;
  // A missing list counts as empty, so the checks below need only look at lengths.
  const accounts = contributor.accountList ?? [];
  const items = contributor.chargeItemList ?? [];
  // Decides what the heading of an open entry shows. With parts below that carry their own cost
  // changes, it switches to the entry's share of the total change; without parts, it keeps showing
  // the cost change.
  const hasParts = accounts.length > 0 || items.length > 0;
  // A usage change alone is enough to open an entry. With neither parts nor usage the button is
  // disabled, and its arrow is hidden but keeps its space, so the names stay aligned.
  const canOpen = hasParts || Boolean(usageAnomaly);
  // Only the caption depends on this: cost centre when grouped by unit, service for any other
  // grouping.
  const isUnit = report.ctx.groupBy === 'unit';
  return (
    <li
      className={cn(
        'relative border-b border-rule last:border-b-0',
        expanded && 'before:absolute before:inset-y-0 before:left-0 before:w-0.5 before:bg-brand',
      )}
    >
      <button
        type="button"
        disabled={!canOpen}
        aria-expanded={canOpen ? expanded : undefined}
        aria-controls={expanded ? panelId : undefined}
        className="flex w-full items-center gap-3 px-3 py-2 text-left transition-colors duration-150 enabled:hover:bg-accent"
        onClick={onToggle}
      >
        <ChevronRight
          aria-hidden
          className={cn(
            'size-4 shrink-0 text-muted-foreground transition-transform duration-150',
            expanded && 'rotate-90',
            !canOpen && 'invisible',
          )}
        />
        <Fact label={t(isUnit ? 'anomaly.causeCostCenter' : 'anomaly.causeService')} className="flex-1">
          <span className="font-medium wrap-anywhere">{name}</span>
        </Fact>
        {expanded && hasParts ? (
          <Fact label={t('anomaly.causeShare')} className="items-end">
            <span className="tnum font-medium">{percentText(contributionPct)}</span>
          </Fact>
        ) : (
          <Fact label={t('anomaly.causeCostChange')} className="items-end">
            <ChangeAmount value={anomalyAmount} subtle />
          </Fact>
        )}
      </button>
      {expanded && (
        <div id={panelId} className="pr-3 pb-3 pl-10">
          {accounts.length > 0 ? (
            <AccountBreakdown {...report} accounts={accounts} />
          ) : items.length > 0 ? (
            <ChargeItemDetails {...report} owner={name} items={items} />
          ) : (
            <p className="tnum text-caption">
              <span className="mr-2 text-muted-foreground">{t('anomaly.causeUsageChange')}</span>
              {usageChange(usageAnomaly ?? '', usageUnit)}
            </p>
          )}
        </div>
      )}
    </li>
  );
}
