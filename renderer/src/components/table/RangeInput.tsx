import { cn } from '../classNames.ts';
import { Input } from '../Input.tsx';

interface RangeInputProps {
  value: number | null;
  placeholder: string;
  unit?: string | undefined;
  onChange: (value: number | null) => void;
}

/** One bound of a range; an empty field is an open end. */
export function RangeInput({ value, placeholder, unit = '', onChange }: RangeInputProps) {
  return (
    <span className="relative min-w-0 flex-1">
      <Input
        type="number"
        step="any"
        value={value ?? ''}
        placeholder={placeholder}
        aria-label={placeholder}
        className={cn(
          'tnum h-8 px-2 [appearance:textfield] [&::-webkit-inner-spin-button]:appearance-none',
          unit && 'pr-8',
        )}
        onChange={event => onChange(event.target.value === '' ? null : Number(event.target.value))}
      />
      {unit && (
        <span className="pointer-events-none absolute inset-y-0 right-2 flex items-center text-caption text-muted-foreground">
          {unit}
        </span>
      )}
    </span>
  );
}
