import { Boxes, Info, RefreshCw, TriangleAlert } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { AccountExtension, ProvAccount } from '#common/accountRecords.ts';
import { timeAgo } from '#common/time.ts';
import { ApiError } from '#page/api/apiRequest.ts';
import { changeAccount } from '#page/api/changeAccount.ts';
import { type K8sDetection, K8sService } from '#page/api/K8sService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { type AsyncData, useAsyncData } from '#page/api/useAsyncData.ts';
import { useReread } from '#page/api/useReread.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { StoredSwitch } from '#page/components/StoredSwitch.tsx';
import { useSave } from '#page/components/useSave.ts';
import { Section } from '../parts/Section.tsx';
import { ClusterRows } from './ClusterRows.tsx';
import { isK8sOn, promSources, sourceToSave, type TypedSource } from './promSources.ts';

type ExtensionChange = (stored: ProvAccount['ext']) => AccountExtension;

/** Whether an account's clusters get their share of the bill, and where each one's usage is read. */
export function AlibabaK8sSection({ account }: { account: ProvAccount }) {
  const { t } = useTranslation('account');
  const { id, ext } = account;
  const on = isK8sOn(ext);
  const detection = useAsyncData(async () => (await K8sService.detect(id)).data ?? {}, [id], {
    name: ['accounts', 'k8s'],
    enabled: on,
  });
  const reread = useReread();
  const { save, saving } = useSave(
    (change: ExtensionChange) => changeAccount(id, stored => ({ ext: { ...stored.ext, ...change(stored.ext) } })),
    { saved: t('extSection.saveSuccess'), failed: t('extSection.saveFailed') },
  );
  return (
    <Section
      title={t('k8s.title')}
      icon={Boxes}
      action={
        <>
          {on && (
            <Button
              variant="ghost"
              size="sm"
              disabled={detection.loading || detection.refreshing}
              onClick={() => void detection.refresh()}
            >
              <RefreshCw
                aria-hidden
                className={cn((detection.loading || detection.refreshing) && 'motion-safe:animate-spin')}
              />
              {t('k8s.redetect')}
            </Button>
          )}
          <StoredSwitch
            aria-label={t('k8s.title')}
            className="mr-2"
            stored={on}
            disabled={saving}
            onTurn={async enableK8s => (await save(() => ({ enableK8s }))) && reread(qk.accounts.detail(id))}
          />
        </>
      }
    >
      <DetectionStatus on={on} detection={detection} />
      {on ? (
        <Clusters account={account} detection={detection} saving={saving} save={save} />
      ) : (
        <p className="text-muted-foreground">{t('k8s.offHint')}</p>
      )}
    </Section>
  );
}

interface DetectionProps {
  detection: AsyncData<K8sDetection>;
}

function DetectionStatus({ on, detection }: DetectionProps & { on: boolean }) {
  const { t, i18n } = useTranslation('account');
  const { data, loading } = detection;
  const checkedAt = data?.checkedAt ? Date.parse(data.checkedAt) : Number.NaN;
  const parts = !on
    ? [t('k8s.off')]
    : loading
      ? [t('k8s.detecting')]
      : !data
        ? [t('k8s.on')]
        : [
            t('k8s.onStatus', { count: data.clusters?.length ?? 0 }),
            ...(Number.isNaN(checkedAt) ? [] : [t('k8s.checked', { when: timeAgo(checkedAt, i18n.language) })]),
          ];
  return <output className="text-muted-foreground">{parts.join(' · ')}</output>;
}

interface ClustersProps extends DetectionProps {
  account: ProvAccount;
  saving: boolean;
  save: (change: ExtensionChange) => Promise<boolean>;
}

function Clusters({ account, detection: { data, cause, error, loading }, saving, save }: ClustersProps) {
  const { t } = useTranslation('account');
  const [openCluster, setOpenCluster] = useState<string | null>(null);
  const clusters = data?.clusters ?? [];
  const setSource = async (clusterId: string, typed?: TypedSource) => {
    const saved = await save(stored => {
      const { [clusterId]: previous, ...others } = promSources(stored);
      return { k8sProm: typed ? { ...others, [clusterId]: sourceToSave(typed, previous) } : others };
    });
    if (saved) setOpenCluster(open => (open === clusterId ? null : open));
  };
  return (
    <>
      {data?.error && <Notice warning>{`${t('k8s.detectFailed')} (${data.error})`}</Notice>}
      {!data && error ? (
        <Notice warning>
          {cause instanceof ApiError && cause.status === 404 ? t('k8s.unsupported') : t('k8s.detectError', { error })}
        </Notice>
      ) : (
        !loading && data && !data.error && clusters.length === 0 && <p>{t('k8s.noClusters')}</p>
      )}
      {clusters.length > 0 && (
        <div className="overflow-x-auto rounded-control border border-border">
          <table className="w-full text-left">
            <thead className="text-caption text-muted-foreground">
              <tr className="h-8 [&>th]:px-3 [&>th]:font-medium">
                <th>{t('k8s.cluster')}</th>
                <th>{t('k8s.region')}</th>
                <th>{t('k8s.prometheus')}</th>
                <th aria-label={t('k8s.configure')} />
              </tr>
            </thead>
            <tbody>
              {clusters.map(cluster => (
                <ClusterRows
                  key={cluster.clusterId}
                  cluster={cluster}
                  ext={account.ext}
                  accountId={account.id}
                  open={cluster.clusterId === openCluster}
                  onToggle={() => setOpenCluster(cluster.clusterId === openCluster ? null : cluster.clusterId)}
                  busy={saving}
                  onSave={typed => void setSource(cluster.clusterId, typed)}
                />
              ))}
            </tbody>
          </table>
        </div>
      )}
      <Notice>{t('k8s.footer')}</Notice>
    </>
  );
}

function Notice({ warning = false, children }: { warning?: boolean; children: ReactNode }) {
  const Icon = warning ? TriangleAlert : Info;
  return (
    <p className={cn('flex gap-2 text-caption', warning ? 'text-warning-ink' : 'text-muted-foreground')}>
      <Icon aria-hidden className="mt-0.5 size-3.5 shrink-0" />
      <span className="wrap-anywhere select-text">{children}</span>
    </p>
  );
}
