/*
 * Renders a row of toggle buttons and reports the value of the one clicked. The choice lives with
 * the parent, so a pill changes its look only once a new value comes back.
 */
import type { ReactNode } from 'react';
import { BareButton } from './BareButton.tsx';
import { cn } from './classNames.ts';

/**
 * The type parameter ties value, options and callback to one set of strings.
 */
interface ChoicePillsProps<Value extends string> {
  value: Value;
  options: readonly { value: Value; label: ReactNode }[];
  onChange: (value: Value) => void;
  disabled?: boolean;
  ariaLabel?: string;
}

/** A few choices side by side in a form, of which one holds. */
export function ChoicePills<Value extends string>({
  value,
  options,
  onChange,
  disabled = false,
  ariaLabel,
}: ChoicePillsProps<Value>) {
  return (
    <fieldset aria-label={ariaLabel} className="flex min-w-0 flex-wrap gap-2">
      {options.map(option => {
        // A value that matches no option leaves all pills unpressed. Option values also serve as
        // React keys and so must be unique.
        const chosen = option.value === value;
        return (
          <BareButton
            key={option.value}
            aria-pressed={chosen}
            disabled={disabled}
            onClick={() => onChange(option.value)}
            className={cn(
              'h-8 rounded-control border px-3 font-medium transition-colors duration-150 disabled:cursor-not-allowed',
              chosen
                ? 'border-brand bg-brand/12 text-brand-ink'
                : 'border-transparent bg-secondary hover:bg-accent disabled:text-muted-foreground disabled:hover:bg-secondary',
            )}
          >
            {option.label}
          </BareButton>
        );
      })}
    </fieldset>
  );
}
