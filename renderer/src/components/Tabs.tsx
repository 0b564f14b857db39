import { Tabs as TabsPrimitive } from 'radix-ui';
import { type ComponentProps, createContext, use } from 'react';
import { cn } from './classNames.ts';

export type TabsVariant = 'line' | 'underline' | 'segmented';

export const TabsVariantContext = createContext<TabsVariant>('line');

export function Tabs({ className, ...props }: ComponentProps<typeof TabsPrimitive.Root>) {
  return <TabsPrimitive.Root className={className} {...props} />;
}

/** The frame of a few choices side by side, or in lines where there is no room. */
export const SEGMENTS = 'inline-flex max-w-full flex-wrap rounded-control border border-border bg-background p-px';

const lists: Record<TabsVariant, string> = {
  line: 'flex flex-wrap gap-x-5 border-b border-border',
  underline: 'flex flex-wrap gap-x-4 gap-y-2',
  segmented: SEGMENTS,
};

export function TabsList({
  variant = 'line',
  className,
  ...props
}: ComponentProps<typeof TabsPrimitive.List> & { variant?: TabsVariant }) {
  return (
    <TabsVariantContext value={variant}>
      <TabsPrimitive.List className={cn(lists[variant] ?? lists.segmented, className)} {...props} />
    </TabsVariantContext>
  );
}

const bar = "after:absolute after:inset-x-0 after:h-0.5 after:rounded-full after:content-[''] after:opacity-0";

const trigger = cn(
  'relative inline-flex items-center justify-center gap-1.5 text-body font-medium whitespace-nowrap',
  'text-muted-foreground transition-colors duration-150 hover:text-foreground data-[state=active]:text-foreground',
  'disabled:pointer-events-none disabled:opacity-40 [&_svg]:size-4 [&_svg]:shrink-0',
);

const segment = cn(
  'h-7 shrink-0 rounded-[5px] px-2.5 text-caption focus-visible:-outline-offset-2',
  'data-[state=active]:bg-card data-[state=active]:shadow-sm data-[state=active]:ring-1 data-[state=active]:ring-border',
);

/** One choice in such a frame, where it is no tab. */
export const SEGMENT = cn(
  trigger,
  segment,
  'data-[state=checked]:bg-card data-[state=checked]:text-foreground',
  'data-[state=checked]:shadow-sm data-[state=checked]:ring-1 data-[state=checked]:ring-border',
);

const triggers: Record<TabsVariant, string> = {
  line: cn(
    bar,
    'h-9 after:-bottom-px after:bg-primary data-[state=active]:font-semibold data-[state=active]:after:opacity-100',
  ),
  underline: cn(bar, 'after:-bottom-[5px] after:bg-foreground data-[state=active]:after:opacity-100'),
  segmented: segment,
};

export function TabsTrigger({ className, ...props }: ComponentProps<typeof TabsPrimitive.Trigger>) {
  const variant = use(TabsVariantContext);
  return (
    <TabsPrimitive.Trigger
      className={cn(trigger, triggers[variant] ?? triggers.segmented, className)}
      // Radix would move the focus by script, and the browser then draws the ring that is meant for the keyboard.
      onMouseDown={event => {
        if (event.button === 0) event.currentTarget.focus({ focusVisible: false });
      }}
      {...props}
    />
  );
}

export function TabsContent({ className, ...props }: ComponentProps<typeof TabsPrimitive.Content>) {
  // The Tab key goes on to what the panel holds, not to the panel.
  return <TabsPrimitive.Content tabIndex={-1} className={cn('outline-none', className)} {...props} />;
}
