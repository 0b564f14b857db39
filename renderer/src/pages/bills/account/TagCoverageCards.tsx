import { Download } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ABill } from '#common/billRecords.ts';
import { formatCurrency } from '#common/money.ts';
import { percentText } from '#common/percentText.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { Button } from '#page/components/Button.tsx';
import { downloadFeedback } from '#page/components/downloadFeedback.ts';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import { useToast } from '#page/components/useToast.tsx';

interface TagCoverageCardsProps {
  abill: Pick<ABill, 'id' | 'groupBy' | 'granularity' | 'timestamp' | 'currency' | 'tagCoverage'>;
}

/** How much of a bill carries the tag by which it is grouped. */
export function TagCoverageCards({ abill }: TagCoverageCardsProps) {
  const { t } = useTranslation('bills');
  const toast = useToast();
  const { rbacAccessId } = useGrant();
  const [saving, setSaving] = useState(false);
  const { id, groupBy, granularity, timestamp, currency, tagCoverage } = abill;
  if (!tagCoverage) return null;
  const { paymentForTag, paymentTotal, resourceCountCovered, resourceCountTotal } = tagCoverage;

  async function save() {
    setSaving(true);
    const tagKey = groupBy.replace(/^tag::/, '');
    // The whole account's, whatever the view filters.
    const scope = { granularity, tagKey, timestamp, includes: { dimensions: [] } };
    const save = () => BillsService.exportUntaggedResourceCsv(id, scope, rbacAccessId);
    const feedback = await downloadFeedback(save, t('groupTable.exportFailed'));
    setSaving(false);
    if (feedback?.kind === 'success') toast.success(t('groupTable.exportSuccess', { path: feedback.path }));
    if (feedback?.kind === 'error') toast.error(feedback.text);
  }

  return (
    <div className="grid gap-3 sm:grid-cols-2">
      <CoverageCard
        title={`${t('bill.tagCoverage')}-${t('bill.payment')}`}
        covered={formatCurrency(paymentForTag, currency)}
        total={formatCurrency(paymentTotal, currency)}
        share={paymentTotal ? Math.abs(paymentForTag) / Math.abs(paymentTotal) : undefined}
      />
      <CoverageCard
        title={`${t('bill.tagCoverage')}-${t('group.resource')}`}
        covered={String(resourceCountCovered)}
        total={String(resourceCountTotal)}
        share={resourceCountTotal ? Math.abs(resourceCountCovered) / Math.abs(resourceCountTotal) : undefined}
        action={
          <Button variant="ghost" size="sm" disabled={saving} className="-my-1" onClick={() => void save()}>
            <Download aria-hidden />
            {t('bill.downloadUncoveredResource')}
          </Button>
        }
      />
    </div>
  );
}

interface CoverageCardProps {
  title: string;
  covered: string;
  total: string;
  /** From 0 to 1; undefined: there is nothing to cover. */
  share: number | undefined;
  action?: React.ReactNode;
}

function CoverageCard({ title, covered, total, share, action }: CoverageCardProps) {
  return (
    <section aria-label={title} className="rounded-card border border-border bg-card px-4 py-3">
      <div className="flex min-h-5 items-center justify-between gap-3 text-caption text-muted-foreground">
        <h3>{title}</h3>
        {action}
      </div>
      <div className="tnum mt-1 flex items-baseline justify-between gap-3">
        <span className="min-w-0 wrap-anywhere">
          <span className="text-title font-semibold">
            <MoneyFigures text={covered} />
          </span>
          <span className="text-muted-foreground">{` / ${total}`}</span>
        </span>
        <span className="text-title font-semibold">{share === undefined ? '—' : percentText(share * 100)}</span>
      </div>
      <div aria-hidden className="mt-2 h-1 overflow-hidden rounded-full bg-secondary">
        <div className="h-full rounded-full bg-chart-1" style={{ width: `${Math.min(100, (share ?? 0) * 100)}%` }} />
      </div>
    </section>
  );
}
