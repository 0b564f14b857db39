/*
 * Draws a card with a list of costs, or with a loading, error or empty state when there are no
 * rows. TopListCard picks one row component for the whole list and hands it the remaining display
 * props together with the row's currency. PlainRow shows tags or a second line and the change from
 * an earlier amount, while ResourceRow leaves the change out and puts details in a tooltip. Rows
 * already present stay visible during a refresh or after an error.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { Metric } from '#common/billRecords.ts';
import { formatCompactCurrency, formatCurrency } from '#common/money.ts';
import { Badge } from '#page/components/Badge.tsx';
import { cn } from '#page/components/classNames.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { BriefMoney } from '#page/components/money/BriefMoney.tsx';
import { DeltaMoney } from '#page/components/money/DeltaMoney.tsx';
import { MoneyAmount, type MoneyAmountProps } from '#page/components/money/MoneyAmount.tsx';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { Tooltip, TooltipContent, TooltipProvider, TooltipTrigger } from '#page/components/Tooltip.tsx';
import { BillCard } from './BillCard.tsx';

/**
 * Which fields appear depends on the row component: sub, title and prev are read by PlainRow
 * alone, invoice and details by ResourceRow alone.
 */
export interface TopListRow {
  key: string;
  name: string;
  /** What the pointer is told in the plain list; the name by default. */
  title?: string;
  /** A second line of the plain list, where there are no tags. */
  sub?: string;
  /** Kind, service, region. */
  metaTags?: string[];
  /**
   * Detailed resource rows show this as the payment amount, whatever metric the list was ranked
   * by.
   */
  curr: number;
  /** An earlier amount, to compare with. */
  prev?: number | undefined;
  /**
   * Left undefined, it is formatted as NaN and not as 0, so an unknown amount isn't passed off as
   * a free one.
   */
  invoice?: number | undefined;
  /**
   * Takes the place of the card's currency for this row; an empty text falls back to the card's
   * too.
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
   * Drawn in the order given, neither sorted nor cut here. Keys have to be unique, as they
   * identify the list items to React.
   */
  rows: readonly TopListRow[];
  compactAmounts?: boolean;
  moneySize?: MoneyAmountProps['size'];
  rowDividers?: boolean;
  /** Rows without changes, with a bubble for the details. */
  compactResources?: boolean;
  /** With `compactResources`: the tags in a second line, and each metric's amount. */
  detailedResources?: boolean;
  /** The only metric to show. */
  resourceMetric?: Metric;
  /** The rows share the card's height. */
  fill?: boolean;
  loading?: boolean;
  /**
   * With rows it appears in a strip above them; without rows it fills the body, even while loading
   * is still true.
   */
  error?: string | null | undefined;
  onRetry?: () => unknown;
  emptyText?: string | undefined;
  className?: string;
}

/** What cost most, in the given order. */
export function TopListCard({
  label,
  scope,
  rows,
  rowDividers = true,
  fill = false,
  loading = false,
  error,
  onRetry,
  emptyText,
  className,
  ...look
}: TopListCardProps) {
  const { t } = useTranslation('bills');
  let body: ReactNode;
  if (rows.length) {
    // The choice is made once per card, so plain and resource rows don't mix. Everything in look
    // reaches the row, and the currency written after the spread overrides the card's.
    const Row = look.compactResources ? ResourceRow : PlainRow;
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
              <li key={row.key} className={cn('min-w-0', rowDividers && 'border-t border-rule', fill && 'flex-1')}>
                <Row row={row} {...look} currency={row.currency || look.currency} />
              </li>
            ))}
          </ul>
        </TooltipProvider>
      </>
    );
  } else if (loading && !error) body = <LoadingState variant="table" label={t('loading')} />;
  else {
    // Reached without rows, either after an error or once loading has ended. The error comes
    // before the empty text, so a failed read isn't mistaken for a period without costs.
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
      className={cn('h-full overflow-hidden', className)}
    >
      {body}
    </BillCard>
  );
}

interface RowProps extends Pick<
  TopListCardProps,
  'compactAmounts' | 'moneySize' | 'detailedResources' | 'resourceMetric'
> {
  row: TopListRow;
  currency: string;
}

function PlainRow({ row, currency, moneySize = 'xs', compactAmounts = false }: RowProps) {
  // Tags win over sub, which shows only when the tag list is missing or empty. The first tag gets
  // the info badge and the others the secondary one. A prev of 0 still shows a change, because
  // only undefined hides it.
  const { name, title = name, sub, metaTags, curr, prev, leading } = row;
  return (
    <div title={title} className="flex h-full items-center gap-2.5 px-4 py-1.5">
      {leading}
      <div className="min-w-0 flex-1">
        <div className="truncate">{name}</div>
        {metaTags?.length ? (
          <div className="mt-0.5 flex flex-wrap gap-1">
            {metaTags.map((tag, index) => (
              <Badge key={tag} variant={index ? 'secondary' : 'info'}>
                <span className="truncate">{tag}</span>
              </Badge>
            ))}
          </div>
        ) : (
          sub && <div className="truncate text-caption text-muted-foreground">{sub}</div>
        )}
      </div>
      <div className="flex flex-col items-end">
        <MoneyAmount value={curr} currency={currency} size={moneySize} compactAmounts={compactAmounts} />
        {prev !== undefined && (
          <DeltaMoney curr={curr} prev={prev} currency={currency} compactAmounts={compactAmounts} />
        )}
      </div>
    </div>
  );
}

function ResourceRow({ row, currency, compactAmounts, detailedResources = false, resourceMetric }: RowProps) {
  const { name, metaTags, curr, invoice, leading, details } = row;
  // Used only when detailedResources is off; the detailed form shows MetricAmount instead.
  const plainAmount = compactAmounts ? (
    <BriefMoney amount={curr} currency={currency} />
  ) : (
    formatCurrency(curr, currency)
  );
  // The row itself is the trigger and takes keyboard focus, so the details can be reached without
  // a pointer. In the detailed form, each condition excludes the opposite metric: "payment" hides
  // the invoice, "invoice" hides the payment, and undefined shows both.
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
              {detailedResources ? (
                <>
                  {resourceMetric !== 'invoice' && <MetricAmount metric="payment" amount={curr} currency={currency} />}
                  {resourceMetric !== 'payment' && (
                    <MetricAmount metric="invoice" amount={invoice} currency={currency} />
                  )}
                </>
              ) : (
                <span className="tnum">{plainAmount}</span>
              )}
            </div>
            {detailedResources && !!metaTags?.length && (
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
 * The NaN default applies to undefined alone; an amount of 0 stays 0.
 */
function MetricAmount({ metric, amount = Number.NaN, currency }: MetricAmountProps) {
  const { t } = useTranslation('bills');
  const label = t(`usage.${metric}`);
  // The visible figure is shortened, so the exact one goes into the title and the accessible
  // label, each with the metric's name, which isn't otherwise visible.
  const exact = formatCurrency(amount, currency);
  return (
    <span title={`${label} · ${exact}`} aria-label={`${label}: ${exact}`} className="tnum shrink-0">
      <MoneyFigures text={formatCompactCurrency(amount, currency)} />
    </span>
  );
}
