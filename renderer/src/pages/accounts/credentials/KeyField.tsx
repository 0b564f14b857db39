import { type ComponentProps, useId } from 'react';
import { cn } from '#page/components/classNames.ts';
import { Input } from '#page/components/Input.tsx';
import { FieldLabel } from '#page/components/FieldLabel.tsx';

type KeyFieldProps = Omit<ComponentProps<'input'>, 'onChange'> & {
  label: string;
  onChange: (text: string) => void;
};

/** One line of a credential as its provider writes it: no browser corrects it or fills it in. */
export function KeyField({ label, required, onChange, className, ...input }: KeyFieldProps) {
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
        className="font-mono"
        onChange={event => onChange(event.target.value)}
        {...input}
      />
    </div>
  );
}
