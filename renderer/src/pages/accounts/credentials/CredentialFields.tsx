import { KeyRound } from 'lucide-react';
import type { CredField } from '#common/accountRecords.ts';
import { withoutInvisible } from '#common/withoutInvisible.ts';
import { Input } from '#page/components/Input.tsx';
import { Textarea } from '#page/components/Textarea.tsx';
import { credFieldLabel } from '#page/config/providers.ts';
import { FieldLabel } from '#page/components/FieldLabel.tsx';
import { RevealButton } from '../parts/RevealButton.tsx';
import type { CredentialValues } from './CredentialValues.ts';
import { isLongTextField } from './isLongTextField.ts';

interface CredentialFieldsProps {
  fields: readonly CredField[];
  values: CredentialValues;
  onChange: (name: string, value: string) => void;
  /** Which one-line fields show their text. */
  visibleFields: Readonly<Record<string, boolean>>;
  onToggleVisibility: (name: string) => void;
  /** In place of a field's usual label. */
  labels?: Readonly<Record<string, string>>;
  inputTypes?: Readonly<Record<string, 'email' | 'password'>>;
  disabled?: boolean;
}

/** The credential inputs of a provider that needs no inputs of its own. */
export function CredentialFields({
  fields,
  values,
  onChange,
  visibleFields,
  onToggleVisibility,
  labels,
  inputTypes,
  disabled = false,
}: CredentialFieldsProps) {
  return (
    <div className="grid gap-x-4 gap-y-3 sm:grid-cols-2">
      {fields.map(field => {
        const { name, required, example } = field;
        const id = `credential-${name}`;
        const label = (
          <FieldLabel htmlFor={id} required={required}>
            {labels?.[name] ?? credFieldLabel(name)}
          </FieldLabel>
        );
        const input = { id, required, disabled, placeholder: example, value: values[name] ?? '' };
        if (isLongTextField(field)) {
          return (
            <div key={name} className="sm:col-span-2">
              {label}
              <Textarea
                {...input}
                autoComplete="off"
                onChange={event => onChange(name, withoutInvisible(event.target.value))}
                className="min-h-25 resize-y font-mono"
              />
            </div>
          );
        }
        const isEmail = inputTypes?.[name] === 'email';
        const visible = visibleFields[name] ?? false;
        return (
          <div key={name} className="min-w-0">
            {label}
            <div className="relative">
              <KeyRound
                aria-hidden
                className="pointer-events-none absolute top-1/2 left-3 size-4 -translate-y-1/2 text-muted-foreground"
              />
              <Input
                {...input}
                type={isEmail ? 'email' : visible ? 'text' : 'password'}
                autoComplete={inputTypes && !isEmail ? 'new-password' : 'off'}
                autoCapitalize="none"
                spellCheck={false}
                onChange={event => onChange(name, withoutInvisible(event.target.value))}
                className="pr-10 pl-9 font-mono"
              />
              {!isEmail && !disabled && (
                <RevealButton
                  revealed={visible}
                  onToggle={() => onToggleVisibility(name)}
                  className="absolute top-1/2 right-1.5 -translate-y-1/2"
                />
              )}
            </div>
          </div>
        );
      })}
    </div>
  );
}
