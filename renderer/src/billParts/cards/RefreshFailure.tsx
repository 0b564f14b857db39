import { RefreshStatus } from '#page/components/RefreshStatus.tsx';

/** Says above a bill that its last refresh failed and that its figures are older. */
export function RefreshFailure({ error, onRetry }: { error: unknown; onRetry: () => unknown }) {
  return (
    Boolean(error) && (
      <div className="rounded-card border border-border bg-card px-4 py-2">
        <RefreshStatus error={error} onRetry={onRetry} />
      </div>
    )
  );
}
