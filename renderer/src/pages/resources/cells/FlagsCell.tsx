/*
 * Turns a row's flags into a wrapping line of coloured chips, with verdictsOf supplying the label
 * and tone of each.
 */
import { useTranslation } from 'react-i18next';
import type { List } from '#common/billRecords.ts';
import { cn } from '#page/components/classNames.ts';
import { CHIP_TONE, type FlagMeta } from './flags.ts';
import { NoFact } from './NoFact.tsx';
import { verdictsOf } from './verdictsOf.ts';

/** What the engine noticed on a resource. Flags that the product doesn't know are left out. */
export function FlagsCell({ flags, meta }: { flags: List<string> | undefined; meta: FlagMeta }) {
  const { t } = useTranslation('resource');
  const verdicts = verdictsOf(t, flags, meta);
  // Tested after the unknown flags are gone, so a row that has only unknown ones gets a dash
  // instead of an empty line.
  if (verdicts.length === 0) return <NoFact />;
  // Chips are keyed by label, so two flags in one meta need different translated texts.
  return (
    <span className="flex flex-wrap gap-1 py-1">
      {verdicts.map(({ label, tone }) => (
        <span
          key={label}
          title={label}
          className={cn(
            'h-[18px] max-w-full truncate rounded-full px-2 text-[11px] leading-[18px] font-medium',
            CHIP_TONE[tone],
          )}
        >
          {label}
        </span>
      ))}
    </span>
  );
}
