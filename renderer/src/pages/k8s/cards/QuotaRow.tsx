import { useTranslation } from 'react-i18next';
import type { RequestSplit } from './requestSplit.ts';

interface QuotaRowProps {
  label: string;
  split: RequestSplit;
  /** What is reserved of what pods can have. */
  reserved: string;
  format: (amount: number) => string;
}

/** How much of a resource is used, reserved for nothing, and free. */
export function QuotaRow({ label, split, reserved, format }: QuotaRowProps) {
  const { t } = useTranslation('k8s');
  const used = Math.min(split.usedPercent, 100);
  return (
    <div className="text-caption">
      <div className="flex justify-between gap-2">
        <span className="font-medium">{label}</span>
        <span className="tnum truncate text-muted-foreground">{`${t('cards.reserved')} ${reserved}`}</span>
      </div>
      <div
        title={t('cards.decompHint')}
        className="my-1.5 flex h-[5px] gap-px overflow-hidden rounded-full bg-foreground/10"
      >
        <div className="bg-success" style={{ width: `${used}%` }} />
        <div className="bg-warning" style={{ width: `${Math.min(split.overPercent, 100 - used)}%` }} />
      </div>
      <div className="tnum flex justify-between gap-2 text-[11px] leading-4">
        <span className="truncate text-warning">{`${t('cards.overProvision')} ${format(split.over)}`}</span>
        <span className="shrink-0 text-muted-foreground">{`${t('cards.spare')} ${format(split.spare)}`}</span>
      </div>
    </div>
  );
}
