/*
 * Shows the items of a metric block as cards that share the width and wrap, each with a label, a
 * value and, where given, a unit and a change.
 */
import type { MetricBlockSpec } from '#bridge/agent.ts';
import { cn } from '#page/components/classNames.ts';
import { cellText, rowsOf } from './blockData.ts';

/**
 * Derived from the spec, so that it follows changes to the bridge's type; NonNullable removes the
 * case of missing items.
 */
type Metric = NonNullable<MetricBlockSpec['items']>[number];

/** A falling cost is good news. */
function Delta({ delta, isDown }: { delta: number; isDown: boolean }) {
  // The arrow tells the direction, so the sign is dropped: -12 with `isDown` reads "▼ 12".
  return (
    <div className={cn('tnum mt-1 text-[11px] leading-4 font-medium', isDown ? 'text-fall' : 'text-rise')}>
      {`${isDown ? '▼' : '▲'} ${Math.abs(delta)}`}
    </div>
  );
}

/** Key figures side by side. */
export function MetricBlock({ spec }: { spec: MetricBlockSpec }) {
  // Anything but a list gives no items, and then no empty `dl` is left behind. Testing the type of
  // delta, not its truth, keeps a change of 0 visible.
  const items = rowsOf<Metric>(spec.items);
  if (!items.length) return null;
  return (
    <dl className="flex flex-wrap gap-2">
      {items.map(({ label, value, unit, delta, deltaDir }, index) => (
        <div key={index} className="min-w-[140px] flex-1 rounded-card border border-border bg-card px-3.5 py-2.5">
          <dt className="text-caption text-muted-foreground">{cellText(label)}</dt>
          <dd>
            <span className="tnum text-xl leading-7 font-semibold wrap-anywhere">{cellText(value)}</span>
            {unit && <span className="ml-1 text-caption text-muted-foreground">{cellText(unit)}</span>}
            {typeof delta === 'number' && <Delta delta={delta} isDown={deltaDir === 'down'} />}
          </dd>
        </div>
      ))}
    </dl>
  );
}
