import { RefreshFailure } from '#page/billParts/cards/RefreshFailure.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';

interface RefreshNoteProps {
  refreshing: boolean;
  error: string | null;
  onRetry: () => unknown;
}

/** Says that the figures below are being read anew, without moving them, or that this failed. */
export function RefreshNote({ refreshing, error, onRetry }: RefreshNoteProps) {
  if (error) return <RefreshFailure error={error} onRetry={onRetry} />;
  if (!refreshing) return null;
  return (
    <div className="relative z-1 -mb-3 h-0">
      <div className="absolute -top-1 left-1/2 -translate-x-1/2 rounded-full border border-border bg-popover px-2.5 py-[3px] whitespace-nowrap shadow-float">
        <RefreshStatus refreshing error={null} />
      </div>
    </div>
  );
}
