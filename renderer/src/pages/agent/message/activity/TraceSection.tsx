import type { LucideIcon } from 'lucide-react';
import { type ComponentProps, type ReactNode, useState } from 'react';
import { cn } from '#page/components/classNames.ts';
import {
  TraceCollapsible,
  TraceCollapsibleContent,
  TraceCollapsibleTrigger,
  TraceDescription,
  TraceIcon,
  TraceLine,
  TraceTitle,
} from '../../chat/primitives/Trace.tsx';

export interface TraceMark {
  Icon: LucideIcon;
  turns?: boolean;
}

interface TraceHeadProps {
  mark: TraceMark;
  title: ReactNode;
  note?: ReactNode;
  status?: ComponentProps<typeof TraceLine>['status'];
  className?: string;
}

/** One line: its mark, what it is, and a note. */
export function TraceHead({ mark: { Icon, turns = false }, title, note, status, className }: TraceHeadProps) {
  return (
    <TraceLine status={status} className={cn('w-auto text-inherit', className)}>
      <TraceIcon>
        <Icon className={cn(turns && 'motion-safe:animate-spin')} />
      </TraceIcon>
      <TraceTitle className="flex-initial">{title}</TraceTitle>
      {note !== undefined && <TraceDescription>{note}</TraceDescription>}
    </TraceLine>
  );
}

interface TraceSectionProps extends Omit<TraceHeadProps, 'className'> {
  /** The name of the section, where that isn't its title. */
  label?: string;
  /** It is open while this holds, until the user opens or closes it. */
  live?: boolean;
  /** What it holds keeps its state while it is closed. */
  keepMounted?: boolean;
  children: ReactNode;
}

/** A line with more to unfold. */
export function TraceSection({ label, live = false, keepMounted = false, children, ...head }: TraceSectionProps) {
  const [chosen, setChosen] = useState<boolean | null>(null);
  return (
    <TraceCollapsible
      open={chosen ?? live}
      onOpenChange={setChosen}
      {...(label !== undefined && { role: 'group', 'aria-label': label })}
    >
      <TraceCollapsibleTrigger className={cn('w-auto max-w-full', head.status === 'error' && 'text-destructive')}>
        <TraceHead {...head} />
      </TraceCollapsibleTrigger>
      <TraceCollapsibleContent keepMounted={keepMounted} className="ml-2 border-l border-border pl-4">
        {children}
      </TraceCollapsibleContent>
    </TraceCollapsible>
  );
}
