import { type ComponentProps, useId } from 'react';
import { cn } from '#page/components/classNames.ts';
import { FailureText } from '#page/components/FailureText.tsx';
import { FieldLabel } from '#page/components/FieldLabel.tsx';
import { Input } from '#page/components/Input.tsx';

type KeyFieldProps = Omit<ComponentProps<'input'>, 'onChange'> & {
  label: string;
  /** What is wrong with what has been typed, told once the user goes on. */
  problem?: string | undefined;
  onChange: (text: string) => void;
};

/** One line of a credential as its provider writes it: no browser corrects it or fills it in. */
export function KeyField({ label, required, problem, onChange, className, ...input }: KeyFieldProps) {
  const id = useId();
  return (
    <div className={cn('min-w-0', className)}>
      <FieldLabel htmlFor={id} required={required}>
        {label}
      </FieldLabel>
      <Input
        id={id}
        required={required}
        autoComplete="off"
        autoCapitalize="none"
        spellCheck={false}
        aria-invalid={problem !== undefined}
        className="peer font-mono"
        onChange={event => onChange(event.target.value)}
        {...input}
      />
      {problem && <FailureText className="mt-1 text-caption peer-focus:invisible">{problem}</FailureText>}
    </div>
  );
}
