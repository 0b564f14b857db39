/*
 * Ranks the parts of a cost, keeps the five dearest and lists them as rows that open to show
 * details. `CompositionCard` filters, sorts and colours the rows, decides whether shares can be
 * told, and holds which row is open. `TopShare` then draws the sum of the five against the total,
 * and each `Part` draws one row and reports clicks back. While loading, after an error or without
 * a positive amount, a single notice takes the place of both.
 */
import { ArrowRight, ChevronDown, ChevronRight } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { compositionShareKnown } from '#common/estimates.ts';
import { formatCompactCurrency, formatCurrency } from '#common/money.ts';
import { percentText } from '#common/percentText.ts';
import { Badge } from '#page/components/Badge.tsx';
import { Button } from '#page/components/Button.tsx';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import { cn } from '#page/components/classNames.ts';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { labelled } from '#page/config/labelled.ts';

export interface CompositionRow {
  /**
   * Has to be unique among the rows: it is the React key and also tells which row is open.
   */
  key: string;
  name: string;
  /** Before the name. */
  icon?: ReactNode;
  /** After the name. */
  tag?: string | undefined;
  /** Where the row has one of its own elsewhere in the view. */
  color?: string;
  /**
   * In `currency`, like the total. Rows at zero or below are not listed.
   */
  amount: number;
  /**
   * The card's title stands in when this is missing.
   */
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
  /**
   * A button at the right end of the heading, shown in every state, even while loading or after an
   * error.
   */
  action?: { label: string; onClick: () => void };
  /** False while nobody can rely on the total. */
  totalKnown?: boolean;
  /** The rows come from another read than the total, and may add up to more. */
  mayExceedTotal?: boolean;
  /** Of the card's upper edge. */
  accent?: string;
  /**
   * Wins over an error, so a retry shows the skeletons and not the old message.
   */
  loading?: boolean;
  /**
   * Null means no error. Any string replaces the rows, even if there are some to show.
   */
  error?: string | null;
  onRetry?: () => unknown;
}

/**
 * The badge text and the bar's label name the number five themselves and have to change along with
 * this.
 */
const SHOWN = 5;
/** Less than this is rounding. */
const CENTS = 0.015;

/**
 * Without a positive total the share is 0, which avoids a division by zero. It stops at 100: 30 of
 * 20 reads as 100%.
 */
const percent = (amount: number, total: number) => percentText(total > 0 ? Math.min(100, (amount / total) * 100) : 0);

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
  mayExceedTotal = false,
  accent,
  loading = false,
  error = null,
  onRetry,
}: CompositionCardProps) {
  const { t } = useTranslation(['bills', 'common']);
  const { colors } = useChartTheme();
  // One key, so opening a row closes the one before. If the open row drops out of the top five,
  // none is open until it comes back.
  const [open, setOpen] = useState<string | null>(null);
  // `toSorted` leaves the caller's array as it was. Equal amounts keep the order in which they
  // came.
  const top = rows
    .filter(({ amount }) => amount > 0)
    .toSorted((one, other) => other.amount - one.amount)
    .slice(0, SHOWN);
  // Of the listed rows only: with more than five positive rows it stays below what all of them
  // come to.
  const sum = top.reduce((all, { amount }) => all + amount, 0);
  // Rows from another read skip the check against the total. Where this is false the bar is left
  // out and each open row gives a dash for its share.
  const hasShares = mayExceedTotal || compositionShareKnown(total, sum, totalKnown);
  // Keeps rounding from showing as a difference: 99.99 of 100 is shown as 100 of 100, while 99.98
  // stays. With a total of 0 the sum is kept, however small.
  const shown = total > 0 && Math.abs(sum - total) < CENTS ? total : sum;
  // A row without its own colour gets one by rank, so the colour may change when the order does.
  // The remainder starts the palette again if it has fewer colours than there are parts.
  const parts = top.map((row, index) => ({ ...row, color: row.color ?? colors[index % colors.length]! }));

  // What stands in place of the rows, or null when they can be drawn. The order matters: loading
  // hides an old error, and an error hides the claim that there is nothing.
  function state() {
    if (loading) return <Skeletons />;
    if (error === null) return top.length === 0 ? <div className="text-muted-foreground">{empty}</div> : null;
    return (
      <div role="alert" className="flex flex-wrap items-center justify-between gap-3 text-destructive">
        <span className="min-w-0 wrap-anywhere select-text">{error}</span>
        {onRetry && (
          <Button variant="secondary" size="sm" onClick={() => void onRetry()}>
            {t('common:queryError.retry')}
          </Button>
        )}
      </div>
    );
  }
  // Once this is null, at least one part with a positive amount exists, which `TopShare` relies on
  // when it divides.
  const instead = state();

  return (
    <section
      aria-label={title}
      className="relative flex min-w-0 flex-col overflow-hidden rounded-card border border-border bg-card"
    >
      {accent && <span aria-hidden className={cn('absolute inset-x-0 top-0 h-0.5', accent)} />}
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
      {instead ? (
        <div className="px-4 pt-1 pb-4">{instead}</div>
      ) : (
        <>
          {hasShares && <TopShare parts={parts} shown={shown} total={total} currency={currency} />}
          <ul>
            {parts.map(({ key, ...part }) => (
              <Part
                key={key}
                {...part}
                detailTitle={part.detailTitle ?? title}
                currency={currency}
                share={hasShares ? percent(part.amount, total) : '—'}
                isOpen={open === key}
                onToggle={() => setOpen(open === key ? null : key)}
              />
            ))}
          </ul>
        </>
      )}
    </section>
  );
}

/**
 * As many lines as the list can have rows.
 */
function Skeletons() {
  const { t } = useTranslation('bills');
  return (
    <output aria-busy aria-label={t('loading')} className="flex flex-col gap-6 py-1">
      {Array.from({ length: SHOWN }, (_, row) => (
        <Skeleton key={row} className="w-2/3" />
      ))}
    </output>
  );
}

/**
 * The colour is settled before the parts are passed on, so a part's piece of the bar and its row
 * always match.
 */
type ShownPart = CompositionRow & { color: string };

interface TopShareProps {
  parts: readonly ShownPart[];
  /** What the parts come to. */
  shown: number;
  total: number;
  currency: string;
}

/** How much of the total the parts make up, as figures and as a bar. */
function TopShare({ parts, shown, total, currency }: TopShareProps) {
  const { t } = useTranslation('bills');
  // Parts may add up to more than the total. With 120 of 100 the widths are divided by 120 and
  // still fill the bar exactly, and the share reads 100%. It is above zero, as the parts are.
  const whole = Math.max(total, shown);
  const share = percent(shown, whole);
  return (
    <div className="px-4 pb-3">
      <div className="tnum flex items-baseline gap-1 text-caption font-medium">
        <span title={formatCurrency(shown, currency)}>
          <MoneyFigures text={formatCompactCurrency(shown, currency)} />
        </span>
        <span className="text-muted-foreground">{'/'}</span>
        <span title={formatCurrency(total, currency)} className="text-muted-foreground">
          {formatCompactCurrency(total, currency)}
        </span>
        <span className="ml-auto">{share}</span>
      </div>
      <div
        // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- drawn with elements, not a picture file
        role="img"
        aria-label={labelled(t('billOverview.briefView.topFiveShare'), share)}
        className="mt-1.5 flex h-1.5 gap-0.5 overflow-hidden rounded-full bg-secondary"
      >
        {parts.map(({ key, amount, color }) => (
          <div key={key} className="rounded-[1px]" style={{ width: `${(amount / whole) * 100}%`, background: color }} />
        ))}
      </div>
    </div>
  );
}

/**
 * React keeps `key` for itself, so the card takes it out before it spreads a part into these
 * props.
 */
interface PartProps extends Omit<ShownPart, 'key'> {
  currency: string;
  /** Of the total, as text. */
  share: string;
  isOpen: boolean;
  onToggle: () => void;
}

function Part({ name, icon, tag, color, amount, detailTitle, details, currency, share, isOpen, onToggle }: PartProps) {
  const { t } = useTranslation('bills');
  // Ties the button to its details. `aria-controls` is set only while the row is open, since no
  // element has this id otherwise.
  const detailsId = useId();
  const Marker = isOpen ? ChevronDown : ChevronRight;
  return (
    <li className="relative border-t border-rule">
      {isOpen && <span aria-hidden className="absolute inset-y-0 left-0 w-0.5" style={{ background: color }} />}
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={isOpen ? detailsId : undefined}
        onClick={onToggle}
        className="flex h-9 w-full items-center gap-2.5 px-4 text-left hover:bg-accent/50 focus-visible:-outline-offset-2"
      >
        <span aria-hidden className="size-2 shrink-0 rounded-[2px]" style={{ background: color }} />
        {icon}
        {/* A tag without room falls into a second line, which nobody sees. */}
        <span className="flex h-5 min-w-0 flex-1 flex-wrap content-start items-center gap-x-2 overflow-hidden">
          <span title={tag ? `${name} · ${tag}` : name} className="max-w-full truncate">
            {name}
          </span>
          {tag && (
            <Badge variant="secondary" title={tag} className="max-w-32">
              {tag}
            </Badge>
          )}
        </span>
        <span title={formatCurrency(amount, currency)} className="tnum font-medium">
          <MoneyFigures text={formatCompactCurrency(amount, currency)} />
        </span>
        <Marker aria-hidden className="size-4 shrink-0 text-muted-foreground" />
      </button>
      {isOpen && (
        <div id={detailsId} className="pr-[42px] pb-3 pl-[34px] text-caption">
          <div className="mb-1.5 flex justify-between gap-3 text-muted-foreground">
            <span>{detailTitle}</span>
            <span className="tnum">{`${t('groupTable.share')} ${share}`}</span>
          </div>
          {details}
        </div>
      )}
    </li>
  );
}
