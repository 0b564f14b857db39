import type { ReactNode } from 'react';
import { errorKind, isOutOfReach } from '../api/errorKind.ts';
import { StatePanel, type StatePanelProps } from './StatePanel.tsx';

interface QueryErrorStateProps {
  error: unknown;
  onRetry?: () => unknown;
  title?: ReactNode;
  description?: ReactNode;
  variant?: StatePanelProps['variant'];
  className?: string;
}

/** A read that failed with nothing to show in its place. */
export function QueryErrorState({ error, onRetry, ...props }: QueryErrorStateProps) {
  const retry = async () => {
    if (isOutOfReach(error)) await askAnew().catch(() => undefined);
    await onRetry?.();
  };
  return <StatePanel kind={errorKind(error)} error={error} {...props} {...(onRetry && { onRetry: retry })} />;
}

/**
 * After a failed connection the host sends nothing more to an engine for a while. Asking who is signed in there makes
 * it try again.
 */
async function askAnew(): Promise<void> {
  const { getActive, fetchMeta } = window.qan.workspace;
  await fetchMeta(await getActive());
}
