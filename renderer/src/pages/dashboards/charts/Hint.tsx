import { cn } from '#page/components/classNames.ts';

/** Stands in the place of a panel's chart. */
export function Hint({ text, tone = 'muted' }: { text: string; tone?: 'muted' | 'error' }) {
  return (
    <div
      role={tone === 'error' ? 'alert' : undefined}
      className={cn(
        'flex h-full items-center justify-center px-4 text-center text-caption',
        tone === 'error' ? 'text-destructive' : 'text-muted-foreground',
      )}
    >
      {text}
    </div>
  );
}
