import { cn } from '#page/components/classNames.ts';

/** Amber and orange are told apart here, not in the badges. */
const barFill = (usage: number) =>
  usage >= 100 ? 'bg-destructive' : usage >= 80 ? 'bg-orange-fill' : usage >= 50 ? 'bg-budget-amber' : 'bg-success';

/** How much of a budget is used. */
export function UsageBar({ usage, className }: { usage: number; className?: string }) {
  return (
    <div className={cn('h-1 overflow-hidden rounded-full bg-secondary', className)}>
      <div
        className={cn('h-full rounded-full', barFill(usage))}
        style={{ width: `${Math.min(100, Math.max(0, usage))}%` }}
      />
    </div>
  );
}
