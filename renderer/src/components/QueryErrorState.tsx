import type { ReactNode } from 'react';
import { errorKind } from '../api/errorKind.ts';
import { StatePanel, type StatePanelProps } from './StatePanel.tsx';

interface QueryErrorStateProps {
  error: unknown;
  onRetry?: () => unknown;
  title?: ReactNode;
  description?: ReactNode;
  variant?: StatePanelProps['variant'];
  className?: string;
}

/** The host's own answer where the engine gave none. */
const OUT_OF_REACH = 503;

/** A read that failed with nothing to show in its place. */
export function QueryErrorState({ error, onRetry, ...props }: QueryErrorStateProps) {
  const retry = async () => {
    if ((error as { status?: unknown } | null)?.status === OUT_OF_REACH) await askAnew().catch(() => undefined);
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
