import { useTranslation } from 'react-i18next';
import { percentText } from '#common/percentText.ts';
import { Button } from '#page/components/Button.tsx';
import { Progress } from '#page/components/Progress.tsx';
import { Spinner } from '#page/components/Spinner.tsx';
import type { AccountCoverage } from './useCoverage.ts';

/** How much of an account's cost has a value of the key. */
export function Coverage({ loading, failed, supported, percent, onRetry }: AccountCoverage & { onRetry: () => void }) {
  const { t } = useTranslation('vt');
  if (loading) return <Spinner className="size-4" />;
  if (failed) {
    return (
      <Button variant="link" size="sm" className="px-0" onClick={onRetry}>
        {`${t('loadFailed')} · ${t('common:queryError.retry')}`}
      </Button>
    );
  }
  if (!supported) return <span className="text-muted-foreground">{t('home.unsupported')}</span>;
  if (percent === undefined) return <span className="text-muted-foreground">{t('home.noBill')}</span>;
  return (
    <span className="tnum flex items-center gap-3">
      <span className="w-15 text-right font-medium">{percentText(percent)}</span>
      <Progress value={percent} aria-hidden className="h-1.5 w-24" />
    </span>
  );
}
