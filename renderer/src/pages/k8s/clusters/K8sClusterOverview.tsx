import { Archive, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { K8sCluster } from '#page/api/K8sService.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { normalizeSearchQuery } from '#page/components/normalizeSearchQuery.ts';
import { SearchField } from '#page/components/pickerParts.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { ClusterCard } from './ClusterCard.tsx';

interface K8sClusterOverviewProps {
  clusters: readonly K8sCluster[];
  currency: string;
  onSelect: (cluster: K8sCluster) => void;
  onRefresh: () => void;
  refreshing: boolean;
}

/** A card for each cluster of the user's accounts. */
export function K8sClusterOverview({ clusters, currency, onSelect, onRefresh, refreshing }: K8sClusterOverviewProps) {
  const { t } = useTranslation('k8s');
  const [search, setSearch] = useState('');
  const [withDeleted, setWithDeleted] = useState(false);
  const deleted = clusters.filter(({ active }) => active === false).length;
  const query = normalizeSearchQuery(search);
  const shown = clusters.filter(
    ({ active, clusterName, clusterId, accountName }) =>
      (withDeleted || active !== false) &&
      [clusterName, clusterId, accountName].some(text => (text ?? '').toLowerCase().includes(query)),
  );
  return (
    <div className="@container flex flex-col gap-3">
      <div className="flex items-center gap-2">
        <div className="w-full max-w-80 rounded-control border border-border bg-background">
          <SearchField
            value={search}
            onChange={event => setSearch(event.target.value)}
            placeholder={t('overview.searchPlaceholder')}
            className="h-8"
          />
        </div>
        {deleted > 0 && (
          <Button
            variant={withDeleted ? 'secondary' : 'ghost'}
            size="sm"
            aria-pressed={withDeleted}
            className={cn('border border-transparent', withDeleted && 'border-border')}
            onClick={() => setWithDeleted(!withDeleted)}
          >
            <Archive aria-hidden />
            {t('overview.showDeleted', { count: deleted })}
          </Button>
        )}
        <Button
          variant="ghost"
          size="icon"
          title={t('overview.refresh')}
          aria-label={t('overview.refresh')}
          disabled={refreshing}
          className="size-8"
          onClick={onRefresh}
        >
          <RefreshCw aria-hidden className={cn(refreshing && 'motion-safe:animate-spin')} />
        </Button>
      </div>
      {shown.length === 0 ? (
        <StatePanel title={t('overview.noMatch')} />
      ) : (
        <div className="grid gap-3 @min-[560px]:grid-cols-2 @min-[1100px]:grid-cols-3">
          {shown.map(cluster => (
            <ClusterCard key={cluster.clusterId} cluster={cluster} currency={currency} onSelect={onSelect} />
          ))}
        </div>
      )}
    </div>
  );
}
