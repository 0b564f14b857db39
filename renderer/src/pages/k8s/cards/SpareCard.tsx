import { Server } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { formatCurrency } from '#common/money.ts';
import { percentText } from '#common/percentText.ts';
import type { K8sEfficiency } from '#page/api/K8sService.ts';
import { cn } from '#page/components/classNames.ts';
import { amountFontSizeClass } from '#page/components/money/amountFontSizeClass.ts';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { formatCores, formatCoresPair, formatMem, formatMemPair } from '../capacity.ts';
import { OverviewCard } from '../OverviewCard.tsx';
import { QuotaRow } from './QuotaRow.tsx';
import { requestSplit } from './requestSplit.ts';

interface SpareCardProps {
  amount: number;
  payment: number;
  currency: string;
  costLoading: boolean;
  efficiency: K8sEfficiency | undefined;
  efficiencyLoading: boolean;
}

/** What is paid for capacity that nobody asked for, and where it is. */
export function SpareCard({ amount, payment, currency, costLoading, efficiency, efficiencyLoading }: SpareCardProps) {
  const { t } = useTranslation('k8s');
  const text = formatCurrency(amount, currency);
  const known = !costLoading && Number.isFinite(amount);
  const share = payment > 0 ? (amount / payment) * 100 : 0;
  return (
    <OverviewCard title={t('cards.idle')}>
      {costLoading ? (
        <Skeleton className="my-1.5 h-6 w-1/2" />
      ) : (
        <div
          className={cn(
            amountFontSizeClass(text),
            'tnum leading-tight font-semibold tracking-[-0.02em]',
            known ? 'text-warning' : 'text-muted-foreground',
          )}
        >
          {text}
        </div>
      )}
      <div className="tnum flex items-center justify-between gap-2 text-caption text-muted-foreground">
        <span className="truncate">
          {`${t('cards.idleOfTotal')} `}
          <span className={cn('font-medium', known && 'text-warning')}>{known ? percentText(share) : '—'}</span>
        </span>
        {efficiency && (
          <span className="flex shrink-0 items-center gap-1.5">
            <Server aria-hidden className="size-3.5" />
            {`${efficiency.nodes} ${t('cards.nodeUnit')}`}
          </span>
        )}
      </div>
      <div className="mt-auto flex flex-col gap-2 pt-3">
        {efficiencyLoading ? (
          <>
            <Skeleton className="h-9" />
            <Skeleton className="h-9" />
          </>
        ) : (
          efficiency && <Quotas efficiency={efficiency} />
        )}
      </div>
    </OverviewCard>
  );
}

function Quotas({ efficiency }: { efficiency: K8sEfficiency }) {
  const { t } = useTranslation('k8s');
  const { cpuAllocatable, cpuRequest, cpuUsage, memAllocatable, memRequest, memUsage } = efficiency;
  const cpu = requestSplit(cpuAllocatable, cpuRequest, cpuUsage);
  const memory = requestSplit(memAllocatable, memRequest, memUsage);
  if (!cpu || !memory) return null;
  const cores = (text: string) => `${text} ${t('cards.coreUnit')}`;
  return (
    <>
      <QuotaRow
        label={t('cards.cpuShort')}
        split={cpu}
        reserved={cores(formatCoresPair(cpuRequest, cpuAllocatable))}
        format={amount => cores(formatCores(amount))}
      />
      <QuotaRow
        label={t('cards.memShort')}
        split={memory}
        reserved={formatMemPair(memRequest, memAllocatable)}
        format={formatMem}
      />
    </>
  );
}
