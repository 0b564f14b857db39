import { List } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { formatCurrency } from '#common/money.ts';
import type { K8sCluster } from '#page/api/K8sService.ts';
import { SelectContent, SelectItem, SelectRoot, SelectTrigger, SelectValue } from '#page/components/Select.tsx';
import { ClusterMark } from './ClusterMark.tsx';

/** Stands for no cluster, which the select can't carry as an empty text. */
const OVERVIEW = '__overview__';

interface K8sClusterSelectorProps {
  clusters: readonly K8sCluster[];
  /** Empty for the overview of all. */
  clusterId: string;
  /** Without a cluster: the overview. */
  onChange: (cluster?: K8sCluster) => void;
  currency: string;
}

export function K8sClusterSelector({ clusters, clusterId, onChange, currency }: K8sClusterSelectorProps) {
  const { t } = useTranslation('k8s');
  const chosen = clusters.find(cluster => cluster.clusterId === clusterId);
  return (
    <SelectRoot
      value={clusterId || OVERVIEW}
      onValueChange={id => onChange(clusters.find(cluster => cluster.clusterId === id))}
    >
      <SelectTrigger aria-label={t('toolbar.cluster')}>
        <SelectValue>
          <span className="flex min-w-0 items-center gap-2 font-medium">
            {clusterId ? <ClusterMark type={chosen?.accountType} /> : overviewIcon}
            <span className="truncate">{clusterId ? chosen?.clusterName || clusterId : t('cluster.list')}</span>
          </span>
        </SelectValue>
      </SelectTrigger>
      <SelectContent className="min-w-[280px]">
        <SelectItem value={OVERVIEW}>
          <span className="flex items-center gap-2 font-semibold">
            {overviewIcon}
            {t('cluster.list')}
          </span>
        </SelectItem>
        {clusters.map(cluster => (
          <SelectItem
            key={cluster.clusterId}
            value={cluster.clusterId}
            textValue={cluster.clusterName || cluster.clusterId}
          >
            <span className="flex items-center gap-2">
              <ClusterMark type={cluster.accountType} />
              <span className="min-w-0 flex-1">
                <span className="block truncate">{cluster.clusterName || cluster.clusterId}</span>
                <span className="block truncate text-caption text-muted-foreground">
                  {cluster.accountName || `${cluster.namespaceCount} ${t('cards.namespaces')}`}
                </span>
              </span>
              <span className="tnum shrink-0 text-caption">
                {formatCurrency(cluster.total.curr.total, cluster.currency || currency)}
              </span>
            </span>
          </SelectItem>
        ))}
      </SelectContent>
    </SelectRoot>
  );
}

const overviewIcon = <List aria-hidden className="size-4 shrink-0 text-muted-on-shell" />;
