/*
 * Draws a row of buttons of which the one matching `value` is marked as pressed, both for
 * assistive technology and, through the same attribute, for the styles. It keeps no state: a click
 * reports an id, and the look changes once the caller passes that id back as `value`.
 */
import type { ReactNode } from 'react';
import { cn } from '../../classNames.ts';

interface PressedButtonsProps<Id extends string> {
  value: Id;
  options: readonly {
    /**
     * Also serves as the React key, so no two options may share one.
     */
    id: Id;
    content: ReactNode;
    /** Where the content is no text. */
    label?: string;
    disabled?: boolean;
  }[];
  /**
   * Called on a click on the pressed button too, with the id that is already chosen.
   */
  onChange: (id: Id) => void;
  /** Of each button. */
  className: string;
}

/** A few buttons in one frame, one of them pressed. */
export function PressedButtons<Id extends string>({ value, options, onChange, className }: PressedButtonsProps<Id>) {
  return (
    <div className="inline-flex shrink-0 rounded-control border border-border bg-background p-px">
      {options.map(({ id, content, label, disabled }) => (
        <button
          key={id}
          type="button"
          title={label}
          aria-label={label}
          aria-pressed={id === value}
          disabled={disabled}
          className={cn(
            'inline-flex h-6 items-center justify-center rounded-[5px] text-caption font-medium whitespace-nowrap',
            'text-muted-foreground transition-colors duration-150 hover:text-foreground focus-visible:-outline-offset-2',
            'aria-pressed:bg-card aria-pressed:text-foreground aria-pressed:shadow-sm aria-pressed:ring-1 aria-pressed:ring-border',
            className,
          )}
          onClick={() => onChange(id)}
        >
          {content}
        </button>
      ))}
    </div>
  );
}
