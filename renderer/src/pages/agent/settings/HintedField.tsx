import { type ReactNode, useId } from 'react';
import { Label } from '#page/components/Label.tsx';
import { FieldHint } from './FieldHint.tsx';

interface HintedFieldProps {
  label: string;
  hint?: string | undefined;
  /** The control; it gets the id that its label points to. */
  children: (id: string) => ReactNode;
}

/** A form's field whose help is too long to stand below it. */
export function HintedField({ label, hint, children }: HintedFieldProps) {
  const id = useId();
  return (
    <div className="min-w-0">
      <div className="mb-1.5 flex items-center gap-1.5">
        <Label htmlFor={id}>{label}</Label>
        <FieldHint label={label} hint={hint} />
      </div>
      {children(id)}
    </div>
  );
}
