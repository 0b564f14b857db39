import { useTranslation } from 'react-i18next';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { VtService } from '#page/api/VtService.ts';
import { Button } from '#page/components/Button.tsx';
import { Progress } from '#page/components/Progress.tsx';
import { Spinner } from '#page/components/Spinner.tsx';

/** How much of an account's cost has a value of the key. */
export function Coverage({ keyId, accountId }: { keyId: string; accountId: string }) {
  const { t } = useTranslation('vt');
  const { data, loading, error, refresh } = useAsyncData(
    () => VtService.getVTagCoverage({ accountId, keyId }),
    [accountId, keyId],
    {
      queryKey: ['vt', 'coverage', keyId, accountId],
    },
  );
  if (loading) return <Spinner className="size-4" />;
  if (!data) {
    return (
      <Button variant="link" size="sm" className="px-0" title={error ?? undefined} onClick={() => void refresh()}>
        {`${t('loadFailed')} · ${t('common:queryError.retry')}`}
      </Button>
    );
  }
  const { supported, coverage } = data.data ?? {};
  if (!supported) return <span className="text-muted-foreground">{t('home.unsupported')}</span>;
  if (!coverage || coverage.total <= 0) return <span className="text-muted-foreground">{t('home.noBill')}</span>;
  const percent = (coverage.assigned / coverage.total) * 100;
  return (
    <span className="tnum flex items-center gap-3">
      <span className="w-14 text-right font-medium">{`${percent.toFixed(2)}%`}</span>
      <Progress value={percent} aria-hidden className="w-24" />
    </span>
  );
}
