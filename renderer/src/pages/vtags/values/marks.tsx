import type { VTagValue } from '#page/api/VtService.ts';
import { cn } from '#page/components/classNames.ts';
import { initialOf } from '#page/components/ScopeAvatar.tsx';
import { toneAt, valueTone } from './tones.ts';

const TINT = 'bg-[color-mix(in_srgb,currentColor_18%,transparent)]';
// Nearer to the text's colour than its ground, so that small letters can be read in both themes.
const INK = 'text-[color-mix(in_srgb,currentColor_50%,rgb(var(--foreground)))]';

/** The letter of a key, in the colour of its place in the list. */
export function KeyAvatar({ index, name }: { index: number; name: string }) {
  return (
    <span aria-hidden className={cn('grid size-5 shrink-0 place-items-center rounded-full', TINT, toneAt(index))}>
      <span className={cn('text-[10px] leading-none font-semibold', INK)}>{initialOf(name)}</span>
    </span>
  );
}

interface ValueMarkProps {
  values: readonly VTagValue[];
  valueId: string;
}

export function ValueDot({ values, valueId }: ValueMarkProps) {
  return <span aria-hidden className={cn('size-2 shrink-0 rounded-full bg-current', valueTone(values, valueId))} />;
}

export function ValuePill({ values, valueId, label }: ValueMarkProps & { label: string }) {
  return (
    <span
      title={label}
      className={cn(
        'inline-flex h-5 max-w-[180px] items-center gap-1.5 rounded-full px-2 text-caption font-medium',
        TINT,
        valueTone(values, valueId),
      )}
    >
      <ValueDot values={values} valueId={valueId} />
      <span className={cn('truncate', INK)}>{label}</span>
    </span>
  );
}
