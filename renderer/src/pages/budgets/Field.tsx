/*
 * Stacks a label, the input given as children, and below it the hint and the error, which can show
 * together. The label belongs to the input only if htmlFor is the input's id.
 */
import type { ReactNode } from 'react';
import { FailureText } from '#page/components/FailureText.tsx';
import { Label } from '#page/components/Label.tsx';

interface FieldProps {
  label: string;
  htmlFor?: string;
  /**
   * Adds the star and nothing else; the input itself isn't marked as required.
   */
  required?: boolean;
  hint?: string;
  error?: string | undefined;
  children: ReactNode;
}

/** A labelled input with what there is to say about it. */
export function Field({ label, htmlFor, required = false, hint, error, children }: FieldProps) {
  return (
    <div>
      <Label htmlFor={htmlFor} className="mb-1.5">
        {label}
        {required && <span className="text-destructive">{' *'}</span>}
      </Label>
      {children}
      {hint && <p className="mt-1 text-caption text-muted-foreground">{hint}</p>}
      {error && <FailureText className="mt-1 text-caption">{error}</FailureText>}
    </div>
  );
}
