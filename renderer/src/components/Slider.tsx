import { Slider as SliderPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { cn } from './classNames.ts';

type SliderProps = Omit<ComponentProps<typeof SliderPrimitive.Root>, 'value' | 'defaultValue'> & {
  value?: number[] | number;
  defaultValue?: number[] | number;
};

const asList = (value: number[] | number | undefined) => (typeof value === 'number' ? [value] : value);

export function Slider({
  className,
  value,
  defaultValue,
  'aria-label': label,
  'aria-labelledby': labelledBy,
  ...props
}: SliderProps) {
  const thumbs = asList(value) ?? asList(defaultValue) ?? [0];
  return (
    <SliderPrimitive.Root
      {...(value !== undefined && { value: asList(value) })}
      {...(defaultValue !== undefined && { defaultValue: asList(defaultValue) })}
      className={cn(
        'relative flex h-4 w-full touch-none items-center data-[disabled]:opacity-50 data-[disabled]:pointer-events-none',
        className,
      )}
      {...props}
    >
      <SliderPrimitive.Track className="relative h-1 grow overflow-hidden rounded-full bg-foreground/12">
        <SliderPrimitive.Range className="absolute h-full bg-primary" />
      </SliderPrimitive.Track>
      {thumbs.map((_, index) => (
        <SliderPrimitive.Thumb
          key={index}
          aria-label={label}
          aria-labelledby={labelledBy}
          className="block size-3.5 rounded-full border-2 border-primary bg-card shadow-sm"
        />
      ))}
    </SliderPrimitive.Root>
  );
}
