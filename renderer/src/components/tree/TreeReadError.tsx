import { StatePanel } from '../StatePanel.tsx';

/** In the place of scopes that couldn't be read. */
export function TreeReadError({ error, onRetry }: { error: string; onRetry: () => unknown }) {
  return <StatePanel kind="error" variant="inline" description={error} onRetry={onRetry} className="px-2 py-1.5" />;
}
