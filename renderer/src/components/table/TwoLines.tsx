import { TruncatedId } from './TruncatedId.tsx';

interface TwoLinesProps {
  first?: string | undefined;
  /** The first is an identifier: it keeps its end, where those of one kind differ. */
  identifier?: boolean;
  second?: string | undefined;
}

/** A text with a smaller one under it, both cut to their column and whole on hover. */
export function TwoLines({ first, second, identifier = false }: TwoLinesProps) {
  return (
    <span className="flex min-w-0 flex-col py-0.5 leading-4">
      {identifier && first ? (
        <TruncatedId value={first} tail={12} mono={false} />
      ) : (
        <span className="truncate" title={first}>
          {first || '—'}
        </span>
      )}
      {second && (
        <span className="truncate text-[11px] text-muted-foreground" title={second}>
          {second}
        </span>
      )}
    </span>
  );
}
