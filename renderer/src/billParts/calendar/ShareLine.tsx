import { cn } from '#page/components/classNames.ts';

interface ShareLineProps {
  onDemand: number;
  subscription: number;
  /** Expected amounts are dashed. */
  forecast: boolean;
}

const dashes = 'bg-[repeating-linear-gradient(90deg,currentColor_0_4px,transparent_4px_7px)]';

/** How a day's cost splits into on-demand and subscription charges, in the colours of the calendar's legend. */
export function ShareLine({ onDemand, subscription, forecast }: ShareLineProps) {
  const part = (amount: number, color: string) =>
    amount > 0 && (
      <span
        className={cn(color, forecast ? dashes : 'bg-current')}
        style={{ flex: `${amount / (onDemand + subscription)} 1 0` }}
      />
    );
  return (
    <span aria-hidden className="flex h-0.5 gap-px">
      {part(onDemand, 'text-muted-foreground/60')}
      {part(subscription, 'text-success')}
    </span>
  );
}
