/*
 * Draws a number field with an optional unit laid over its right edge, and hands the typed text on
 * as a number, or as null when it is empty or NO_NUMBER.
 */
import { cn } from '../classNames.ts';
import { NO_NUMBER, NumberInput } from '../NumberInput.tsx';

interface RangeInputProps {
  /**
   * Only null shows as an empty field; 0 is a bound like another and stays visible.
   */
  value: number | null;
  placeholder: string;
  unit?: string | undefined;
  onChange: (value: number | null) => void;
}

/** One bound of a range; an empty field is an open end. */
export function RangeInput({ value, placeholder, unit = '', onChange }: RangeInputProps) {
  return (
    <span className="relative min-w-0 flex-1">
      <NumberInput
        value={value ?? ''}
        placeholder={placeholder}
        aria-label={placeholder}
        className={cn('h-8 px-2', unit && 'pr-8')}
        onChange={text => onChange(text === '' || text === NO_NUMBER ? null : Number(text))}
      />
      {unit && (
        <span className="pointer-events-none absolute inset-y-0 right-2 flex items-center text-caption text-muted-foreground">
          {unit}
        </span>
      )}
    </span>
  );
}
