/*
 * Lays out the panel that a resource opens into: a strip with the month's amount and the findings,
 * and the content below it. DetailFrame keeps no state. The amount goes through costText, the
 * verdicts become chips, and the children are put into a card unless `bare` is set. DetailState is
 * what can stand in for the content while it is read or after that failed; DetailFrame doesn't
 * render it itself, so the choice lies with the caller.
 */
import { Info } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { ResourceCost } from '#common/inventoryRecords.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { VerdictChip } from '../cells/VerdictChip.tsx';
import type { Verdict } from '../cells/verdictsOf.ts';
import { costText } from './costText.ts';

interface DetailFrameProps {
  /**
   * Once `loading` is over, undefined shows as a dash, and so does a cost that isn't available.
   * Neither is shown as zero.
   */
  cost: ResourceCost | undefined;
  /** The cost isn't there yet. */
  loading?: boolean;
  currency: string;
  /**
   * The label is the React key of its chip, so no two verdicts of one resource may share it. An
   * empty list brings up the text for no findings, unless an `aside` is given.
   */
  verdicts?: readonly Verdict[];
  /** Stands in place of the verdicts. */
  aside?: ReactNode;
  /** Stands after the amount. */
  costNote?: ReactNode;
  /** Says that these are signals, not advice. */
  note?: boolean;
  /** The content comes in cards of its own. */
  bare?: boolean;
  children: ReactNode;
}

/** What a resource opens into: its amount and findings, then everything about it. */
export function DetailFrame({
  cost,
  loading = false,
  currency,
  verdicts = [],
  aside,
  costNote,
  note = false,
  bare = false,
  children,
}: DetailFrameProps) {
  const { t } = useTranslation('resource');
  return (
    <div className="@container bg-foreground/[0.015] py-3 pr-4 pl-4 @min-[900px]/view:pl-[43px]">
      <div className="mb-2.5 flex flex-wrap items-center gap-x-3 gap-y-1.5">
        <span className="text-muted-foreground">{t('detail.paymentMonth')}</span>
        <span className="tnum font-semibold">{loading ? '…' : <MoneyFigures text={costText(cost, currency)} />}</span>
        {costNote && <span className="tnum text-caption text-muted-foreground">{costNote}</span>}
        <span className="ml-auto flex flex-wrap items-center gap-1.5">
          {aside ??
            (verdicts.length === 0 && (
              <span className="text-caption text-muted-foreground">{t('detail.verdictNone')}</span>
            ))}
          {verdicts.map(verdict => (
            <VerdictChip key={verdict.label} {...verdict} />
          ))}
        </span>
      </div>
      {bare ? children : <div className="rounded-card border border-border bg-card p-4">{children}</div>}
      {note && (
        <p className="mt-2.5 flex items-start gap-2 text-caption text-muted-foreground">
          <Info aria-hidden className="mt-0.5 size-3.5 shrink-0" />
          {t('detail.factNote')}
        </p>
      )}
    </div>
  );
}

interface DetailStateProps {
  loading: boolean;
  error: unknown;
  onRetry: () => unknown;
}

/** Stands where a resource's details will. */
export function DetailState({ loading, error, onRetry }: DetailStateProps) {
  const { t } = useTranslation('resource');
  // Loading is asked first, so an error left from an earlier try isn't shown while `loading` is
  // true.
  if (loading) return <LoadingState variant="table" label={t('detail.loading')} />;
  return <QueryErrorState error={error} onRetry={onRetry} title={t('detail.loadFailed')} className="border-0" />;
}
