import type { ReactNode } from 'react';
import { errorKind } from '../api/errorKind.ts';
import { StatePanel } from './StatePanel.tsx';

interface QueryErrorStateProps {
  error: unknown;
  onRetry?: () => unknown;
  title?: ReactNode;
  description?: ReactNode;
  className?: string;
}

/** A read that failed with nothing to show in its place. */
export function QueryErrorState({ error, ...props }: QueryErrorStateProps) {
  return <StatePanel kind={errorKind(error)} error={error} {...props} />;
}
