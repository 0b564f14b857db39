import { ArrowRight, ChevronDown, ChevronRight } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { compositionShareKnown } from '#common/estimates.ts';
import { formatCompactCurrency, formatCurrency } from '#common/money.ts';
import { Badge } from '#page/components/Badge.tsx';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { cn } from '#page/components/classNames.ts';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';

export interface CompositionRow {
  key: string;
  name: string;
  /** Before the name. */
  icon?: ReactNode;
  amount: number;
  detailTitle?: string;
  /** Made only while the row is open. */
  details: ReactNode;
}

interface CompositionCardProps {
  title: string;
  /** How many there are in all. */
  count?: number | undefined;
  rows: readonly CompositionRow[];
  /** What the shares are shares of. */
  total: number;
  currency: string;
  /** Said without a row that costs anything. */
  empty: ReactNode;
  action?: { label: string; onClick: () => void };
  /** False while nobody can rely on the total. */
  totalKnown?: boolean;
}

const SHOWN = 5;
/** Less than this is rounding. */
const CENTS = 0.015;

const percent = (amount: number, total: number) =>
  `${(total > 0 ? Math.min(100, (amount / total) * 100) : 0).toFixed(2)}%`;

/** The five dearest parts of a cost, and what is behind each. */
export function CompositionCard({
  title,
  count,
  rows,
  total,
  currency,
  empty,
  action,
  totalKnown = true,
}: CompositionCardProps) {
  const { t } = useTranslation('bills');
  const { colors } = useChartTheme();
  const [open, setOpen] = useState<string | null>(null);
  const id = useId();
  const top = rows
    .filter(({ amount }) => amount > 0)
    .toSorted((one, other) => other.amount - one.amount)
    .slice(0, SHOWN);
  const sum = top.reduce((all, { amount }) => all + amount, 0);
  const hasShares = compositionShareKnown(total, sum, totalKnown);
  const shown = total > 0 && Math.abs(sum - total) < CENTS ? total : sum;
  const colorOf = (index: number) => colors[index % colors.length]!;

  return (
    <section aria-label={title} className="flex min-w-0 flex-col rounded-card border border-border bg-card">
      <div className="flex min-h-10 items-center gap-2 px-4">
        <h3 title={title} className="min-w-0 truncate text-title font-semibold">
          {title}
        </h3>
        <Badge variant="secondary">{'TOP 5'}</Badge>
        <span className="flex-1" />
        {count !== undefined && (
          <span className="tnum shrink-0 text-caption text-muted-foreground">{t('drill.itemCount', { count })}</span>
        )}
        {action && (
          <button
            type="button"
            onClick={action.onClick}
            className="flex shrink-0 items-center gap-1 rounded text-caption text-muted-foreground hover:text-foreground"
          >
            {action.label}
            <ArrowRight aria-hidden className="size-3.5" />
          </button>
        )}
      </div>
      {top.length === 0 ? (
        <div className="px-4 pt-1 pb-4 text-muted-foreground">{empty}</div>
      ) : (
        <>
          {hasShares && (
            <div className="px-4 pb-3">
              <div className="tnum flex items-baseline gap-1 text-caption font-medium">
                <span title={formatCurrency(shown, currency)}>
                  <MoneyFigures text={formatCompactCurrency(shown, currency)} />
                </span>
                <span className="text-muted-foreground">{'/'}</span>
                <span title={formatCurrency(total, currency)} className="text-muted-foreground">
                  {formatCompactCurrency(total, currency)}
                </span>
                <span className="ml-auto">{percent(shown, total)}</span>
              </div>
              <div
                // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- drawn with elements, not a picture file
                role="img"
                aria-label={`${t('billOverview.briefView.topFiveShare')}: ${percent(shown, total)}`}
                className="mt-1.5 flex h-1.5 gap-0.5 overflow-hidden rounded-full bg-secondary"
              >
                {top.map(({ key, amount }, index) => (
                  <div
                    key={key}
                    className="rounded-[1px]"
                    style={{ width: `${(amount / total) * 100}%`, background: colorOf(index) }}
                  />
                ))}
              </div>
            </div>
          )}
          <ul>
            {top.map(({ key, name, icon, amount, detailTitle, details }, index) => {
              const isOpen = open === key;
              const Marker = isOpen ? ChevronDown : ChevronRight;
              return (
                <li
                  key={key}
                  className={cn(
                    'relative border-t border-rule',
                    isOpen && 'before:absolute before:inset-y-0 before:left-0',
                  )}
                >
                  {isOpen && (
                    <span
                      aria-hidden
                      className="absolute inset-y-0 left-0 w-0.5"
                      style={{ background: colorOf(index) }}
                    />
                  )}
                  <button
                    type="button"
                    aria-expanded={isOpen}
                    aria-controls={isOpen ? `${id}-${index}` : undefined}
                    onClick={() => setOpen(isOpen ? null : key)}
                    className="flex h-9 w-full items-center gap-2.5 px-4 text-left hover:bg-accent/50 focus-visible:-outline-offset-2"
                  >
                    <span
                      aria-hidden
                      className="size-2 shrink-0 rounded-[2px]"
                      style={{ background: colorOf(index) }}
                    />
                    {icon}
                    <span title={name} className="min-w-0 flex-1 truncate">
                      {name}
                    </span>
                    <span title={formatCurrency(amount, currency)} className="tnum font-medium">
                      <MoneyFigures text={formatCompactCurrency(amount, currency)} />
                    </span>
                    <Marker aria-hidden className="size-4 shrink-0 text-muted-foreground" />
                  </button>
                  {isOpen && (
                    <div id={`${id}-${index}`} className="pr-[42px] pb-3 pl-[34px] text-caption">
                      <div className="mb-1.5 flex justify-between gap-3 text-muted-foreground">
                        <span>{detailTitle ?? title}</span>
                        <span className="tnum">
                          {`${t('groupTable.share')} ${hasShares ? percent(amount, total) : '—'}`}
                        </span>
                      </div>
                      {details}
                    </div>
                  )}
                </li>
              );
            })}
          </ul>
        </>
      )}
    </section>
  );
}
