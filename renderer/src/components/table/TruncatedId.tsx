/*
 * Shows an identifier as two spans of which only the first may shrink, so that the ellipsis falls
 * before the last characters. A button that appears on hover or keyboard focus copies the whole
 * value, however little of it is visible.
 */
import { useTranslation } from 'react-i18next';
import { cn } from '../classNames.ts';
import { CopyMark } from '../CopyMark.tsx';
import { useCopy } from '../useCopy.ts';

interface TruncatedIdProps {
  value: string;
  /** How many of the last characters always stay. */
  tail?: number;
  mono?: boolean;
  className?: string | undefined;
}

const COPIED_MS = 1200;

/** A long identifier, shortened before its end: ids of one kind differ there. */
export function TruncatedId({ value, tail = 8, mono = true, className }: TruncatedIdProps) {
  // The tail is held between 0 and the length: of 20 characters with a tail of 8 the first 12 may
  // shrink, while of 5 characters none may.
  const cut = value.length - Math.min(Math.max(tail, 0), value.length);
  return (
    <span
      className={cn(
        'group/id inline-flex max-w-full min-w-0 items-center align-bottom',
        mono && 'font-mono',
        className,
      )}
      title={value}
    >
      <span className="min-w-0 truncate">{value.slice(0, cut)}</span>
      <span className="shrink-0">{value.slice(cut)}</span>
      <CopyButton value={value} />
    </span>
  );
}

function CopyButton({ value }: { value: string }) {
  const { t } = useTranslation('bills');
  const { copied, copy } = useCopy(COPIED_MS);
  return (
    <button
      type="button"
      aria-label={t(copied ? 'billExport.copied' : 'billExport.copy')}
      className="ml-1 shrink-0 rounded text-muted-foreground opacity-0 group-hover/id:opacity-100 hover:text-foreground focus-visible:opacity-100"
      onClick={event => {
        // Keeps the click from also reaching React click handlers around the identifier.
        event.stopPropagation();
        void copy(value);
      }}
    >
      <CopyMark copied={copied} className="size-3.5" />
    </button>
  );
}
