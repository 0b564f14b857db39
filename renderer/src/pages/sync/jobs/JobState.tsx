import { cn } from '#page/components/classNames.ts';

interface StateLook {
  dot: string;
  text?: string;
  tag: string;
  /** On the black ground of the steps. */
  step: string;
}

const muted = 'bg-foreground/6 text-muted-foreground';
const OTHER: StateLook = { dot: 'bg-muted-foreground', tag: muted, step: 'text-neutral-400' };
const SUCCESS: StateLook = { dot: 'bg-success', tag: 'bg-success/12 text-success-ink', step: 'text-emerald-400' };
const looks = new Map<string, StateLook>([
  ['created', { dot: 'border-[1.5px] border-[#0070f3]', tag: muted, step: 'text-sky-400' }],
  ['pending', { dot: 'bg-warning', tag: 'bg-warning/12 text-warning-ink', step: 'text-amber-400' }],
  [
    'running',
    {
      dot: 'bg-[#0070f3]',
      text: 'font-medium text-[#0070f3] [:root[data-theme=dark]_&]:text-[#52a8ff]',
      tag: 'bg-brand/12 text-brand-ink',
      step: 'text-sky-400',
    },
  ],
  ['success', SUCCESS],
  ['succeeded', SUCCESS],
  [
    'failed',
    {
      dot: 'bg-destructive',
      text: 'font-medium text-destructive',
      tag: 'bg-destructive/12 text-destructive-ink',
      step: 'text-red-400',
    },
  ],
]);

export const jobStateLook = (state?: string): StateLook => looks.get(state?.toLowerCase() ?? '') ?? OTHER;

export function JobStateDot({ state }: { state: string }) {
  return (
    <span aria-hidden className="relative inline-flex size-2 shrink-0">
      {state?.toLowerCase() === 'running' && <span className="absolute -inset-1 rounded-full bg-[#0070f3]/35" />}
      <span className={cn('relative size-2 rounded-full', jobStateLook(state).dot)} />
    </span>
  );
}

/** The engine's own word, with the colour of its meaning. */
export function JobStateCell({ state }: { state: string }) {
  return (
    <span className="inline-flex items-center gap-2">
      <JobStateDot state={state} />
      <span className={jobStateLook(state).text}>{state}</span>
    </span>
  );
}

export function JobStateTag({ state }: { state: string }) {
  return (
    <span
      className={cn(
        'inline-flex h-[18px] shrink-0 items-center rounded px-1.5 text-[11px] font-medium',
        jobStateLook(state).tag,
      )}
    >
      {state}
    </span>
  );
}
