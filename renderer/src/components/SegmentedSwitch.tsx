/*
 * Draws a row of exclusive choices that looks like the app's tabs, by sharing their classes, but
 * acts as a radio group. The parent holds the choice and must pass the new value back for the
 * switch to move.
 */
import { RadioGroup } from 'radix-ui';
import type { ReactNode } from 'react';
import { cn } from './classNames.ts';
import { SEGMENT, SEGMENTS } from './Tabs.tsx';

interface SegmentedSwitchProps<Value extends string> {
  value: Value;
  /**
   * Values must be unique, as they are both the React keys and what tells the radio items apart.
   */
  options: readonly { value: Value; label: ReactNode }[];
  onChange: (value: Value) => void;
  ariaLabel?: string;
  className?: string;
  /** Of each choice. */
  optionClassName?: string;
}

/** A few choices side by side in one frame, of which one holds. */
export function SegmentedSwitch<Value extends string>({
  value,
  options,
  onChange,
  ariaLabel,
  className,
  optionClassName,
}: SegmentedSwitchProps<Value>) {
  // Radix reports a plain string. The cast back to `Value` holds because the items carry nothing
  // but values from `options`.
  return (
    <RadioGroup.Root
      value={value}
      orientation="horizontal"
      aria-label={ariaLabel}
      className={cn(SEGMENTS, className)}
      onValueChange={next => onChange(next as Value)}
    >
      {options.map(option => (
        <RadioGroup.Item key={option.value} value={option.value} className={cn(SEGMENT, optionClassName)}>
          {option.label}
        </RadioGroup.Item>
      ))}
    </RadioGroup.Root>
  );
}
