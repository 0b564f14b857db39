import { percentText } from '#common/percentText.ts';
import { cn } from '#page/components/classNames.ts';
import { OVER } from '../statistics/utilisationSeries.ts';

/** How busy all servers are together; for the processors little is bad, for the memory much. */
export function p95Sub(value: number, dir: 'low' | 'high') {
  if (value <= 0) return '—';
  const bad = dir === 'low' ? value < OVER : value >= 80;
  const warn = dir === 'low' ? value < 40 : value >= 60;
  return (
    <span className={cn(bad ? 'font-bold text-orange' : warn && 'font-medium text-warning-ink')}>
      {percentText(value)}
    </span>
  );
}
