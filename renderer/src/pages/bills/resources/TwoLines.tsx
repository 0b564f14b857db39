interface TwoLinesProps {
  first?: string | undefined;
  second?: string | undefined;
}

/** A text with a smaller one under it, both cut to their column and whole on hover. */
export function TwoLines({ first, second }: TwoLinesProps) {
  return (
    <span className="flex min-w-0 flex-col py-0.5 leading-4">
      <span className="truncate" title={first}>
        {first || '—'}
      </span>
      {second && (
        <span className="truncate text-[11px] text-muted-foreground" title={second}>
          {second}
        </span>
      )}
    </span>
  );
}
