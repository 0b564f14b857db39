import type { ComponentProps } from 'react';
import { Label } from './Label.tsx';

/** The name above a form's field; a required one ends with a red star. */
export function FieldLabel({ required, children, ...props }: ComponentProps<typeof Label> & { required?: boolean }) {
  return (
    <Label className="mb-1" {...props}>
      {children}
      {required && <span className="text-destructive">{' *'}</span>}
    </Label>
  );
}
