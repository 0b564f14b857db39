import { Switch as SwitchPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { cn } from './classNames.ts';
import { useKeptFocus } from './useKeptFocus.ts';

const sizes = {
  default: { track: 'h-6 w-11', thumb: 'size-5 data-[state=checked]:translate-x-5' },
  sm: { track: 'h-[18px] w-8', thumb: 'size-3.5 data-[state=checked]:translate-x-3.5' },
};

type SwitchProps = ComponentProps<typeof SwitchPrimitive.Root> & {
  /** "sm" in the rows of a table, where a column of large ones would be louder than the figures. */
  size?: keyof typeof sizes;
};

/** Some engines leave out that something is off: it would then show what it was turned to last. */
export function Switch({ size = 'default', className, checked = false, ...props }: SwitchProps) {
  const { track, thumb } = sizes[size];
  return (
    <SwitchPrimitive.Root
      className={cn(
        'inline-flex shrink-0 items-center rounded-full p-0.5 transition-colors duration-150',
        'bg-[color-mix(in_srgb,rgb(var(--border)),rgb(var(--foreground))_12%)] data-[state=checked]:bg-brand',
        'disabled:cursor-not-allowed disabled:opacity-50',
        track,
        className,
      )}
      checked={checked}
      {...useKeptFocus(props)}
    >
      <SwitchPrimitive.Thumb
        className={cn(
          'block rounded-full bg-white shadow-[0_1px_2px_rgb(0_0_0/0.3)] transition-transform duration-150',
          thumb,
        )}
      />
    </SwitchPrimitive.Root>
  );
}
