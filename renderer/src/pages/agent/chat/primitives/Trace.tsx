/*
 * Shows the agent's steps as compact lines, some of which unfold. A line is made of icon, title
 * and description; where there is more to tell, the line goes into a trigger and the rest into the
 * content, both within a TraceCollapsible. Radix holds the open state and passes it on as
 * data-state, which turns the chevron and hides closed content.
 */
import { ChevronRight } from 'lucide-react';
import { Collapsible } from 'radix-ui';
import type { ComponentProps } from 'react';
import { cn } from '#page/components/classNames.ts';
import { part } from './part.tsx';

/** A column of lines that tell what the agent did, some of them with more to unfold. */
export const Trace = part('div', 'trace', 'flex w-full min-w-0 flex-col');

interface TraceLineProps extends ComponentProps<'div'> {
  /**
   * Error and pending change the look; running is only written to data-status. Without a status
   * the attribute is left out.
   */
  status?: 'error' | 'pending' | 'running';
}
export function TraceLine({ status, className, ...props }: TraceLineProps) {
  return (
    <div
      data-slot="trace-line"
      data-status={status}
      className={cn(
        'flex min-h-6 w-full min-w-0 items-center gap-2 text-caption text-muted-foreground',
        status === 'error' && 'text-destructive',
        status === 'pending' && 'opacity-60',
        className,
      )}
      {...props}
    />
  );
}

/**
 * Hidden from screen readers, so what an icon means must also be said in the text.
 */
export const TraceIcon = part(
  'span',
  'trace-icon',
  'flex size-4 shrink-0 items-center justify-center [&_svg]:size-3.5',
  { 'aria-hidden': true },
);
/**
 * Gives way first when the line is narrow, as icon and description don't shrink.
 */
export const TraceTitle = part('span', 'trace-title', 'min-w-0 flex-1 truncate text-left');
export const TraceDescription = part('span', 'trace-description', 'tnum shrink-0 opacity-75');

/**
 * Passes everything on to Radix, so a caller may control open itself or leave it to the component.
 */
export function TraceCollapsible(props: ComponentProps<typeof Collapsible.Root>) {
  return <Collapsible.Root data-slot="trace-collapsible" {...props} />;
}

/**
 * Children are taken out of props so that the chevron can follow them. It turns by the trigger's
 * own data-state, under a named group that keeps other groups around it from interfering.
 */
export function TraceCollapsibleTrigger({ className, children, ...props }: ComponentProps<typeof Collapsible.Trigger>) {
  return (
    <Collapsible.Trigger
      data-slot="trace-collapsible-trigger"
      className={cn(
        'group/trigger flex w-full min-w-0 items-center gap-2 rounded text-left text-muted-foreground hover:text-foreground',
        className,
      )}
      {...props}
    >
      {children}
      <ChevronRight
        aria-hidden
        className="size-3.5 shrink-0 transition-transform duration-120 group-data-[state=open]/trigger:rotate-90"
      />
    </Collapsible.Trigger>
  );
}

interface TraceCollapsibleContentProps extends ComponentProps<typeof Collapsible.Content> {
  /** Stays in the page while closed, so that what it holds keeps its state. */
  keepMounted?: boolean;
}
export function TraceCollapsibleContent({
  keepMounted = false,
  className,
  children,
  ...props
}: TraceCollapsibleContentProps) {
  // Radix removes closed content unless forceMount is set, and with it the state inside. When it
  // stays mounted, the class for the closed state is what hides it.
  return (
    <Collapsible.Content
      data-slot="trace-collapsible-content"
      forceMount={keepMounted || undefined}
      className={cn('data-[state=closed]:hidden', className)}
      {...props}
    >
      <div data-slot="trace-collapsible-content-inner" className="min-w-0 wrap-break-word text-muted-foreground">
        {children}
      </div>
    </Collapsible.Content>
  );
}
