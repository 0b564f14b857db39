/*
 * Puts a help text behind an info button that opens a popover, so that long help takes no room in
 * the form.
 */
import { Info } from 'lucide-react';
import { Popover, PopoverContent, PopoverTrigger } from '#page/components/Popover.tsx';
import { labelled } from '#page/config/labelled.ts';

/** The longer help on a field, behind a small mark beside its label. */
export function FieldHint({ label, hint }: { label: string; hint?: string | undefined }) {
  // No mark is drawn without a text, so HintedField can pass its optional hint on unchecked.
  if (!hint) return null;
  return (
    <Popover>
      <PopoverTrigger
        aria-label={labelled(label, hint)}
        className="inline-flex shrink-0 rounded-full text-muted-foreground hover:text-foreground"
      >
        <Info aria-hidden className="size-3.5" />
      </PopoverTrigger>
      <PopoverContent side="top" align="start" className="w-64 p-3 text-caption wrap-anywhere select-text">
        {hint}
      </PopoverContent>
    </Popover>
  );
}
