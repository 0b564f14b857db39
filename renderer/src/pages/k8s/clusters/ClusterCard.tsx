import { ChevronRight, Cpu, MemoryStick, Server } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { formatCurrency } from '#common/money.ts';
import { percentText } from '#common/percentText.ts';
import { formatDateTime } from '#common/time.ts';
import type { K8sCluster } from '#page/api/K8sService.ts';
import { Badge } from '#page/components/Badge.tsx';
import { cn } from '#page/components/classNames.ts';
import { KubernetesLogo } from '#page/components/KubernetesLogo.tsx';
import { amountFontSizeClass } from '#page/components/money/amountFontSizeClass.ts';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { formatCoresPair, formatMemPair, usedPart } from '../capacity.ts';
import { idleTone } from '../tones.ts';
import { UtilMini } from './UtilMini.tsx';

interface ClusterCardProps {
  cluster: K8sCluster;
  /** Of the page, where the cluster has none. */
  currency: string;
  onSelect: (cluster: K8sCluster) => void;
}

/** One cluster's month; the whole card leads to its bill. */
export function ClusterCard({ cluster, currency: shownCurrency, onSelect }: ClusterCardProps) {
  const { t } = useTranslation('k8s');
  const { clusterId, clusterName, lastSyncedAt } = cluster;
  const currency = cluster.currency || shownCurrency;
  const live = cluster.active !== false;
  const total = cluster.total.curr.total;
  const idle = cluster.idle.total;
  const idlePercent = total > 0 ? (idle / total) * 100 : 0;
  const totalText = formatCurrency(total, currency);
  return (
    <button
      type="button"
      onClick={() => onSelect(cluster)}
      className={cn(
        'group flex min-w-0 flex-col rounded-card border border-border bg-card p-4 text-left',
        'transition-colors duration-150 hover:bg-accent/50',
        !live && 'opacity-75',
      )}
    >
      <div className="flex w-full items-center gap-3">
        <span className="grid size-9 shrink-0 place-items-center rounded-control bg-secondary">
          <KubernetesLogo size={20} />
        </span>
        <div className="min-w-0 flex-1">
          <div className="flex items-center gap-2">
            <span className="truncate text-title font-semibold">{clusterName || clusterId}</span>
            {!live && (
              <Badge
                variant="secondary"
                title={
                  lastSyncedAt ? t('cards.lastSynced', { time: formatDateTime(lastSyncedAt) }) : t('cards.deletedHint')
                }
              >
                {t('cards.deleted')}
              </Badge>
            )}
          </div>
          <div className="truncate font-mono text-[11px] leading-4 text-muted-foreground">{clusterId}</div>
        </div>
        <ChevronRight
          aria-hidden
          className="size-4 shrink-0 text-muted-foreground transition-transform duration-150 group-hover:translate-x-0.5"
        />
      </div>

      <Chips cluster={cluster} />

      <div className="mt-3 flex w-full items-end justify-between gap-3">
        <div className="min-w-0">
          {/* The badge stands lower, so the text may reach above it. */}
          <div className="text-caption whitespace-nowrap text-muted-foreground">{t('cards.total')}</div>
          <div className={cn(amountFontSizeClass(totalText, 3), 'tnum leading-7 font-semibold tracking-[-0.01em]')}>
            <MoneyFigures text={totalText} />
          </div>
        </div>
        <Badge
          variant={idleTone(idlePercent)}
          title={`${t('cards.idle')} ${formatCurrency(idle, currency)}`}
          className="tnum mb-1"
        >
          <span aria-hidden className="size-1.5 rounded-full bg-current" />
          {`${t('cards.idle')} ${percentText(idlePercent)}`}
        </Badge>
      </div>

      <div className="mt-3 flex min-h-19 w-full flex-col gap-1.5 border-t border-rule pt-3 text-caption">
        {live && cluster.stats ? (
          <Utilization stats={cluster.stats} />
        ) : (
          <span className="text-muted-foreground">{t(live ? 'cards.noSnapshot' : 'cards.deletedHint')}</span>
        )}
      </div>
    </button>
  );
}

function Chips({ cluster: { accountId, accountName, accountType, clusterType, version } }: { cluster: K8sCluster }) {
  const account = accountName || accountId;
  const chip = 'h-5 min-w-0 shrink px-2';
  return (
    <div className="mt-2.5 flex min-h-5 w-full items-center gap-1.5 overflow-hidden">
      {account && (
        <Badge variant="secondary" title={account} className={cn(chip, accountType && 'pl-1')}>
          {accountType && <ProviderLogo type={accountType} size="xs" className="size-3.5 rounded-[3px]" />}
          <span className="truncate">{account}</span>
        </Badge>
      )}
      {clusterType && (
        <Badge variant="secondary" title={clusterType} className={chip}>
          <span className="truncate">{clusterType}</span>
        </Badge>
      )}
      {version && (
        <Badge variant="secondary" className="h-5">
          {`v${version}`}
        </Badge>
      )}
    </div>
  );
}

function Utilization({ stats }: { stats: NonNullable<K8sCluster['stats']> }) {
  const { t } = useTranslation('k8s');
  const { nodes, cpuAllocatable, cpuCapacity, memAllocatable, memCapacity } = stats;
  const figure = 'inline-flex min-w-0 items-center gap-1 truncate [&_svg]:size-3.5 [&_svg]:shrink-0';
  return (
    <>
      <UtilMini label={t('cards.cpuShort')} ratio={usedPart(stats.cpuUsage, cpuAllocatable)} />
      <UtilMini label={t('cards.memShort')} ratio={usedPart(stats.memUsage, memAllocatable)} />
      {nodes > 0 && (
        <div title={t('cards.allocOfTotal')} className="tnum flex flex-wrap gap-x-2.5 text-muted-foreground">
          <span className={figure}>
            <Server aria-hidden />
            {`${nodes} ${t('cards.nodeUnit')}`}
          </span>
          <span className={figure}>
            <Cpu aria-hidden />
            {`${formatCoresPair(cpuAllocatable, cpuCapacity)} ${t('cards.coreUnit')}`}
          </span>
          <span className={figure}>
            <MemoryStick aria-hidden />
            {formatMemPair(memAllocatable, memCapacity)}
          </span>
        </div>
      )}
    </>
  );
}
