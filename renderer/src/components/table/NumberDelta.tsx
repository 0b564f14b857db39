import { numberText } from '#common/numberText.ts';
import { cn } from '../classNames.ts';

const SMALLEST_CHANGE = 0.000001;

/** The change of a used quantity. More use costs more, hence the colours of money. */
export function NumberDelta({ difference }: { difference: number }) {
  if (!(Math.abs(difference) >= SMALLEST_CHANGE)) return null;
  const rose = difference > 0;
  return (
    <span className={cn('select-none', rose ? 'text-rise' : 'text-fall')}>
      <span aria-hidden className="mr-[3px] text-[8px]">
        {rose ? '▲' : '▼'}
      </span>
      {numberText(Math.abs(difference), { maximumFractionDigits: 4 })}
    </span>
  );
}
