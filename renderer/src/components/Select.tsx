/*
 * Styles the parts of the Radix select and joins them into one `Select` that takes a plain list of
 * options. Radix keeps the empty text for "nothing chosen", while an option here may well have it
 * as its value. So values are translated on the way into the primitive and back before `onChange`,
 * and callers never meet the substitute.
 */
import { Check, ChevronDown, ChevronUp } from 'lucide-react';
import { Select as SelectPrimitive } from 'radix-ui';
import type { ComponentProps, ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from './classNames.ts';
import { usePageZoom } from './pageZoom.ts';
import { useKeptFocus } from './useKeptFocus.ts';

export const SelectRoot = SelectPrimitive.Root;
export const SelectValue = SelectPrimitive.Value;

/**
 * Props pass through `useKeptFocus` before they reach the primitive, as for the popover's trigger.
 * The children sit in a truncating span, so a long label can't push the arrow out.
 */
export function SelectTrigger({ className, children, ...props }: ComponentProps<typeof SelectPrimitive.Trigger>) {
  return (
    <SelectPrimitive.Trigger
      className={cn(
        'flex h-9 w-full items-center justify-between gap-2 rounded-control border border-transparent bg-secondary px-3',
        'text-left text-body text-foreground transition-colors duration-150 hover:bg-accent data-[state=open]:bg-accent',
        'data-placeholder:text-muted-on-shell disabled:cursor-not-allowed disabled:opacity-60 disabled:hover:bg-secondary',
        className,
      )}
      {...useKeptFocus(props)}
    >
      <span className="min-w-0 flex-1 truncate">{children}</span>
      <SelectPrimitive.Icon asChild>
        <ChevronDown aria-hidden className="size-4 shrink-0 text-muted-on-shell" />
      </SelectPrimitive.Icon>
    </SelectPrimitive.Trigger>
  );
}

const scrollButton = 'flex h-5 items-center justify-center text-muted-foreground [&_svg]:size-3.5';

/**
 * The position is fixed to "popper" and left out of the props, because the width and height limits
 * below use CSS variables that Radix sets in that mode. The stacking level is one above the
 * popover's, so a list opened inside a popover panel lies over it.
 */
export function SelectContent({
  className,
  children,
  sideOffset = 4,
  style,
  ...props
}: Omit<ComponentProps<typeof SelectPrimitive.Content>, 'position'>) {
  // The limit repeats the one in the class list, at most 256px or the room available; change both
  // together.
  const zoomed = usePageZoom('min(256px, var(--radix-select-content-available-height))', style);
  // The list's width is the trigger's divided by the page zoom: 300px at a zoom of 1.5 gives
  // 200px, and without a zoom variable the divisor is 1.
  return (
    <SelectPrimitive.Portal>
      <SelectPrimitive.Content
        position="popper"
        sideOffset={sideOffset}
        collisionPadding={8}
        className={cn(
          'z-402 max-h-[min(256px,var(--radix-select-content-available-height))] w-[calc(var(--radix-select-trigger-width)/var(--page-zoom,1))] min-w-32',
          'app-no-drag overflow-hidden rounded-card border border-border bg-popover text-body text-foreground shadow-float',
          'transition-opacity duration-120 starting:opacity-0',
          className,
        )}
        style={zoomed}
        {...props}
      >
        <SelectPrimitive.ScrollUpButton className={scrollButton}>
          <ChevronUp aria-hidden />
        </SelectPrimitive.ScrollUpButton>
        <SelectPrimitive.Viewport className="p-1">{children}</SelectPrimitive.Viewport>
        <SelectPrimitive.ScrollDownButton className={scrollButton}>
          <ChevronDown aria-hidden />
        </SelectPrimitive.ScrollDownButton>
      </SelectPrimitive.Content>
    </SelectPrimitive.Portal>
  );
}

/**
 * The right padding is reserved for the check mark, which is placed absolutely, so labels keep
 * their place when the choice changes. `ItemText` marks the part that Radix takes as the item's
 * text, leaving the check mark out.
 */
export function SelectItem({ className, children, ...props }: ComponentProps<typeof SelectPrimitive.Item>) {
  return (
    <SelectPrimitive.Item
      className={cn(
        'relative flex min-h-8 items-center rounded-control py-1 pr-8 pl-2 outline-none data-highlighted:bg-accent',
        'data-disabled:pointer-events-none data-disabled:opacity-40',
        className,
      )}
      {...props}
    >
      <span className="min-w-0 flex-1 wrap-anywhere">
        <SelectPrimitive.ItemText>{children}</SelectPrimitive.ItemText>
      </span>
      <SelectPrimitive.ItemIndicator className="absolute right-2 flex text-primary">
        <Check aria-hidden className="size-4" />
      </SelectPrimitive.ItemIndicator>
    </SelectPrimitive.Item>
  );
}

/** Stands for the empty text, which the primitive can't carry as an item's value. */
export const EMPTY_SELECT_VALUE = '\u0000empty';

/**
 * An empty `value` is allowed and can be chosen like any other. `EMPTY_SELECT_VALUE` itself must
 * not be used, since it would be reported as the empty text.
 */
export interface SelectOption<Value extends string = string> {
  value: Value;
  label: ReactNode;
  disabled?: boolean;
}

export interface SelectProps<Value extends string = string> {
  /**
   * Undefined means that nothing is chosen; the empty text looks for an option that carries it.
   */
  value?: Value;
  onChange: (value: Value) => void;
  options: readonly SelectOption<Value>[];
  disabled?: boolean;
  placeholder?: string;
  /** Of the trigger. */
  className?: string;
  /** Of the list. */
  menuClassName?: string;
  align?: 'left' | 'right';
  ariaLabel?: string;
  id?: string;
}

/**
 * The way in; `onValueChange` below does the reverse. An option with the empty text becomes
 * `EMPTY_SELECT_VALUE` as an item and reaches `onChange` as the empty text again.
 */
const toItem = (value: string) => (value === '' ? EMPTY_SELECT_VALUE : value);

export function Select<Value extends string = string>({
  value,
  onChange,
  options,
  disabled = false,
  placeholder,
  className,
  menuClassName,
  align = 'left',
  ariaLabel,
  id,
}: SelectProps<Value>) {
  const { t } = useTranslation('common');
  const byValue = new Map<Value, SelectOption<Value>>();
  // The first option with a value wins: a, b, a gives two items, a with its first label and then
  // b, as a Map keeps the order of insertion. Repeated values would otherwise clash as React keys
  // and both appear chosen.
  for (const option of options) if (!byValue.has(option.value)) byValue.set(option.value, option);
  // The label is taken from here for the trigger, so it follows the options directly and doesn't
  // depend on the list being open.
  const chosen = value === undefined ? undefined : byValue.get(value);
  return (
    <SelectRoot
      // A value that no option carries shows the placeholder, which the primitive does for the empty text.
      value={chosen ? toItem(chosen.value) : ''}
      onValueChange={item => {
        // Inside a form the primitive also reports an empty text when the options change: nobody chose that.
        if (item !== '') onChange((item === EMPTY_SELECT_VALUE ? '' : item) as Value);
      }}
    >
      <SelectTrigger id={id} disabled={disabled} className={className} aria-label={ariaLabel}>
        <SelectValue placeholder={placeholder ?? t('select.placeholder')}>{chosen?.label}</SelectValue>
      </SelectTrigger>
      <SelectContent align={align === 'right' ? 'end' : 'start'} className={menuClassName}>
        {[...byValue.values()].map(option => (
          <SelectItem key={option.value} value={toItem(option.value)} disabled={option.disabled ?? false}>
            {option.label}
          </SelectItem>
        ))}
      </SelectContent>
    </SelectRoot>
  );
}
