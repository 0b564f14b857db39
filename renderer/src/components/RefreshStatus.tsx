/*
 * Shows one line of status: a failure with its retry, a spinner during a refresh, or nothing.
 */
import { RefreshCw } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { errorKind } from '../api/errorKind.ts';
import { StatePanel } from './StatePanel.tsx';

interface RefreshStatusProps {
  refreshing?: boolean;
  error: unknown;
  onRetry?: () => unknown;
}

/** Stands above data that stays visible while it is refreshed, or after that failed. */
export function RefreshStatus({ refreshing = false, error, onRetry }: RefreshStatusProps) {
  const { t } = useTranslation('common');
  // An error wins over `refreshing`, so a failure stays in sight while a retry runs, until the
  // caller clears it.
  if (error) {
    // Just a missing thing gets its own title; otherwise `title` is false and the panel receives
    // no title prop.
    const title = errorKind(error) === 'not-found' && t('state.gone');
    return <StatePanel variant="inline" kind="error" {...(title && { title })} error={error} onRetry={onRetry} />;
  }
  if (!refreshing) return null;
  return (
    <output className="flex items-center gap-1.5 text-caption text-muted-foreground">
      <RefreshCw aria-hidden className="size-3.5 motion-safe:animate-spin" />
      {t('asyncState.refreshing')}
    </output>
  );
}
