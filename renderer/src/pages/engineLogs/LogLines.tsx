import { cn } from '#page/components/classNames.ts';

const LEVELS: Partial<Record<string, string>> = {
  ERROR: 'font-bold text-destructive',
  WARN: 'font-bold text-warning',
};

interface LogLinesProps {
  lines: string[];
  /** Breaks long lines, also inside words. */
  wrap: boolean;
}

export function LogLines({ lines, wrap }: LogLinesProps) {
  return (
    <div className={cn('py-2 font-mono text-[12px] leading-5', wrap ? 'w-full' : 'w-max min-w-full')}>
      {lines.map((line, index) => (
        // A line has no name but its place.
        <div key={index} className="flex hover:bg-accent/40">
          <span
            aria-hidden
            className="tnum sticky left-0 w-11 shrink-0 border-r border-rule bg-background pr-2 text-right text-muted-foreground select-none"
          >
            {index + 1}
          </span>
          <span className={cn('min-w-0 px-3 select-text', wrap ? 'break-all whitespace-pre-wrap' : 'whitespace-pre')}>
            {line.split(/\b(ERROR|WARN)\b/).map((part, place) =>
              place % 2 === 0 ? (
                part
              ) : (
                <strong key={place} className={LEVELS[part]}>
                  {part}
                </strong>
              ),
            )}
          </span>
        </div>
      ))}
    </div>
  );
}
