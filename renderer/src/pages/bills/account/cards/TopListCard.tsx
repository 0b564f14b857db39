/*
 * Draws a ranked list of costs in a card, with a bubble of details beside a row. The body is
 * chosen by what there is: rows win over loading and failure, which then shrink to a status line
 * above them. Without rows, a failure wins over loading, and the empty text comes last. Rows pass
 * through ResourceRow, which picks the amount of the metric, to MetricAmount, which formats it.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { formatCompactCurrency, formatCurrency } from '#common/money.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { Tooltip, TooltipContent, TooltipProvider, TooltipTrigger } from '#page/components/Tooltip.tsx';
import { labelled } from '#page/config/labelled.ts';
import { BillCard } from '#page/billParts/cards/BillCard.tsx';

export interface TopListRow {
  /**
   * Must be unique within the list, as it is the React key; names may repeat.
   */
  key: string;
  name: string;
  /** Kind, service, region. */
  metaTags?: string[];
  /**
   * Shown when the metric is `payment`; for another metric `invoice` is taken.
   */
  curr: number;
  /**
   * May be missing; the amount is then formatted as NaN and not as zero.
   */
  invoice?: number | undefined;
  /**
   * Overrides the list's currency; missing or "" falls back to it.
   */
  currency?: string;
  /** A logo. */
  leading?: ReactNode;
  /** Labels and values for the bubble beside a row. */
  details?: [label: string, value: string][];
}

interface TopListCardProps {
  label: string;
  /** What the list is about, beside the label. */
  scope?: string;
  currency: string;
  /**
   * Neither sorted nor cut here: the caller decides on order and length.
   */
  rows: readonly TopListRow[];
  /** The only one to show. */
  metric: Metric;
  loading?: boolean;
  /**
   * The text itself, as it becomes the title of the error panel.
   */
  error?: string | null | undefined;
  onRetry?: () => unknown;
  emptyText?: string | undefined;
}

/** What cost most, in the given order. */
export function TopListCard({
  label,
  scope,
  currency,
  rows,
  metric,
  loading = false,
  error,
  onRetry,
  emptyText,
}: TopListCardProps) {
  const { t } = useTranslation('bills');
  let body: ReactNode;
  // Old rows outlive a refresh or a failed one, so the list doesn't jump to a blank state and
  // back.
  if (rows.length) {
    // The provider wraps the whole list, so the delay of 150 ms is set once for its bubbles. The
    // list scrolls when the card is too low, and its rows share spare height evenly.
    body = (
      <>
        {(error || loading) && (
          <div className="border-t border-rule px-4 py-2">
            <RefreshStatus refreshing={loading} error={error} {...(onRetry && { onRetry })} />
          </div>
        )}
        <TooltipProvider delayDuration={150}>
          <ul className="flex min-h-0 flex-1 flex-col overflow-y-auto">
            {rows.map(row => (
              <li key={row.key} className="min-w-0 flex-1 border-t border-rule">
                <ResourceRow row={row} metric={metric} currency={row.currency || currency} />
              </li>
            ))}
          </ul>
        </TooltipProvider>
      </>
    );
  } else if (loading && !error) body = <LoadingState variant="table" label={t('loading')} />;
  else {
    // An error is shown even while a new try is loading, since the branch above asks for loading
    // without an error. An empty `emptyText` falls back to the general text.
    body = (
      <div className="border-t border-rule px-4 py-4">
        {error ? (
          <StatePanel variant="inline" kind="error" title={error} onRetry={onRetry} />
        ) : (
          <StatePanel
            variant="inline"
            title={<span className="font-normal">{emptyText || t('overview.topGroupsEmpty')}</span>}
            className="flex-nowrap items-start text-muted-foreground"
          />
        )}
      </div>
    );
  }
  return (
    <BillCard
      title={label}
      actions={scope && <span className="tnum text-caption text-muted-foreground">{scope}</span>}
      className="h-full overflow-hidden"
    >
      {body}
    </BillCard>
  );
}

interface ResourceRowProps {
  row: TopListRow;
  metric: Metric;
  currency: string;
}

/**
 * The whole row triggers the bubble. `asChild` puts the trigger's handlers on the row's own
 * element, which has to stay a single one that can take the focus.
 */
function ResourceRow({ row, metric, currency }: ResourceRowProps) {
  // `details` labels serve as keys in the bubble and must differ within a row.
  const { name, metaTags, curr, invoice, leading, details } = row;
  return (
    <Tooltip>
      <TooltipTrigger asChild>
        <div
          // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- shows the details to the keyboard
          tabIndex={0}
          className="flex h-full items-center gap-2.5 px-4 py-1.5 focus-visible:-outline-offset-2"
        >
          {leading}
          <div className="min-w-0 flex-1">
            <div className="flex items-baseline gap-3">
              <span className="min-w-0 flex-1 truncate">{name}</span>
              <MetricAmount metric={metric} amount={metric === 'payment' ? curr : invoice} currency={currency} />
            </div>
            {!!metaTags?.length && (
              <div className="truncate text-[11px] leading-4 text-muted-foreground">{metaTags.join(' · ')}</div>
            )}
          </div>
        </div>
      </TooltipTrigger>
      <TooltipContent side="left" className="p-2.5">
        <div className="font-medium">{name}</div>
        <dl className="tnum mt-1 grid grid-cols-[auto_minmax(0,1fr)] gap-x-3 gap-y-0.5">
          {details?.map(([detail, value]) => (
            <div key={detail} className="contents">
              <dt className="text-muted-foreground">{detail}</dt>
              <dd>{value}</dd>
            </div>
          ))}
        </dl>
      </TooltipContent>
    </Tooltip>
  );
}

interface MetricAmountProps {
  metric: Metric;
  amount: number | undefined;
  currency: string;
}

/**
 * The default turns a missing amount into NaN, so the formatters always get a number and an
 * unknown amount isn't passed as 0.
 */
function MetricAmount({ metric, amount = Number.NaN, currency }: MetricAmountProps) {
  const { t } = useTranslation('bills');
  const label = t(`usage.${metric}`);
  // The visible figure is compact and loses digits; the exact one goes into the title and the
  // spoken label.
  const exact = formatCurrency(amount, currency);
  return (
    <span title={`${label} · ${exact}`} aria-label={labelled(label, exact)} className="tnum shrink-0">
      <MoneyFigures text={formatCompactCurrency(amount, currency)} />
    </span>
  );
}
