import { Check, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { addressOwner } from '#common/secretOwner.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { type K8sDetectedCluster, K8sService, type PromTest } from '#page/api/K8sService.ts';
import { Badge } from '#page/components/Badge.tsx';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { KeptSecret } from '#page/components/KeptSecret.tsx';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { KeyField } from '../credentials/KeyField.tsx';
import { promSources, type TypedSource } from './promSources.ts';

interface ClusterProps {
  cluster: K8sDetectedCluster;
  ext: ProvAccount['ext'];
  accountId: string;
  /** The section saves. */
  busy: boolean;
  /** Without a source the cluster is found automatically again. */
  onSave: (source?: TypedSource) => void;
}

interface ClusterRowsProps extends ClusterProps {
  open: boolean;
  onToggle: () => void;
}

/** One cluster, and while it is open where its usage data comes from. */
export function ClusterRows({ open, onToggle, ...props }: ClusterRowsProps) {
  const { t } = useTranslation('account');
  const { cluster } = props;
  const { clusterId, name, clusterType, size, region, prom } = cluster;
  const found = prom?.source === 'auto' || prom?.source === 'manual';
  return (
    <>
      <tr className="h-12 border-t border-rule [&>td]:px-3">
        <td>
          <div className="font-medium select-text">{name || clusterId}</div>
          <div className="text-caption text-muted-foreground">
            {[clusterType, size ? t('k8s.nodes', { count: size }) : ''].filter(Boolean).join(' · ')}
          </div>
        </td>
        <td>{region}</td>
        <td>
          <Badge variant={found ? 'success' : 'warning'} title={prom?.error || prom?.endpoint}>
            {found ? <Check aria-hidden /> : <TriangleAlert aria-hidden />}
            {prom?.source === 'auto'
              ? t('k8s.promAuto')
              : prom?.source === 'manual'
                ? t('k8s.promManual')
                : t('k8s.promNone')}
          </Badge>
        </td>
        <td className="text-right">
          <Button variant="outline" size="sm" aria-expanded={open} onClick={onToggle}>
            {t(found ? 'k8s.override' : 'k8s.configure')}
          </Button>
        </td>
      </tr>
      {open && (
        <tr>
          <td colSpan={4} className="bg-foreground/3 px-3 pt-1 pb-3">
            <SourceEditor {...props} />
          </td>
        </tr>
      )}
    </>
  );
}

/** Starts anew at every opening. */
function SourceEditor({ cluster: { clusterId, prom }, ext, accountId, busy, onSave }: ClusterProps) {
  const { t } = useTranslation('account');
  const stored = promSources(ext)[clusterId];
  const [endpoint, setEndpoint] = useState(stored?.endpoint || prom?.endpoint || '');
  const [token, setToken] = useState<string>();
  const hasToken = prom?.hasToken ?? false;
  const isSameServer = addressOwner(endpoint) === addressOwner(stored?.endpoint || prom?.endpoint);
  // The engine would show another server the token that it has.
  const lacksToken = hasToken && !isSameServer && !token;
  const { result, testing, test } = usePromTest(accountId, {
    clusterId,
    endpoint: endpoint.trim(),
    token: token?.trim() ?? '',
  });
  return (
    <form
      noValidate
      className="@container flex flex-col gap-3"
      onSubmit={event => {
        event.preventDefault();
        if (!busy && endpoint.trim()) onSave({ endpoint, token });
      }}
    >
      <div className="grid gap-x-4 gap-y-3 @min-[560px]:grid-cols-2">
        <KeyField
          label={t('k8s.promUrl')}
          placeholder="https://cn-hangzhou.arms.aliyuncs.com:9443/api/v1/prometheus/…"
          value={endpoint}
          onChange={setEndpoint}
        />
        <KeptSecret
          value={token}
          change={setToken}
          isKept={hasToken && isSameServer}
          keptText={t('k8s.tokenKept')}
          placeholder={t(hasToken ? 'common:secret.anew' : 'k8s.tokenHint')}
        >
          {({ change, ...field }) => (
            <KeyField label={t('k8s.promToken')} type="password" onChange={change} {...field} />
          )}
        </KeptSecret>
      </div>
      <div className="flex flex-wrap items-center gap-2">
        <Button
          variant="outline"
          size="sm"
          disabled={testing || lacksToken}
          title={lacksToken ? t('common:secret.anew') : undefined}
          onClick={() => void test()}
        >
          {t(testing ? 'k8s.testing' : 'k8s.test')}
        </Button>
        <Button type="submit" size="sm" disabled={busy || !endpoint.trim()}>
          {t('extSection.save')}
        </Button>
        {stored && (
          <Button variant="ghost" size="sm" disabled={busy} onClick={() => onSave()}>
            {t('k8s.useAuto')}
          </Button>
        )}
        {result && (
          <output className={cn('wrap-anywhere select-text', result.ok ? 'text-success-ink' : 'text-destructive-ink')}>
            {result.ok
              ? t('k8s.testOk', { count: result.series ?? 0, metrics: (result.sample ?? []).slice(0, 3).join(', ') })
              : result.error || t('k8s.testFailed')}
          </output>
        )}
      </div>
    </form>
  );
}

/** A test saves nothing, and waits for no save. Its result holds for what was tested alone. */
function usePromTest(accountId: string, source: Parameters<typeof K8sService.testProm>[1]) {
  const [result, setResult] = useKeyedState<PromTest | null>(JSON.stringify(source), null);
  const [testing, setTesting] = useState(false);
  const test = async () => {
    setTesting(true);
    setResult(null);
    try {
      setResult((await K8sService.testProm(accountId, source)).data ?? { ok: false });
    } catch (error) {
      setResult({ ok: false, error: errorMessage(error) ?? '' });
    }
    setTesting(false);
  };
  return { result, testing, test };
}
