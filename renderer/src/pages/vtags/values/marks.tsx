import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { VTagValue } from '#page/api/VtService.ts';
import { cn } from '#page/components/classNames.ts';
import { initialOf } from '#page/components/ScopeAvatar.tsx';
import { placeOf, toneAt, valueTone } from './tones.ts';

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

interface ValuePillProps extends ValueMarkProps {
  /** In place of the value's own name, also where the key has no such value any more. */
  label?: string;
  /** Stands after the name. */
  children?: ReactNode;
}

export function ValuePill({ values, valueId, label, children }: ValuePillProps) {
  const { t } = useTranslation('vt');
  const name = label ?? values[placeOf(values, valueId) ?? -1]?.value;
  if (name === undefined) {
    return (
      <span className="inline-flex h-5 items-center gap-1 rounded-full border border-dashed border-muted-foreground/50 px-2 text-caption text-muted-foreground">
        {t('unassigned')}
        {children}
      </span>
    );
  }
  return (
    <span
      title={name}
      className={cn(
        'inline-flex h-5 max-w-[180px] items-center gap-1.5 rounded-full px-2 text-caption font-medium',
        TINT,
        valueTone(values, valueId),
      )}
    >
      <ValueDot values={values} valueId={valueId} />
      <span className={cn('truncate', INK)}>{name}</span>
      {children && <span className={cn('flex shrink-0', INK)}>{children}</span>}
    </span>
  );
}
