import { type ComponentProps, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { readTypedNumber, writtenNumber } from '#common/typedNumber.ts';
import { cn } from './classNames.ts';
import { Input } from './Input.tsx';

/** What a field tells of text that is no number. `Number` makes no amount of it. */
export const NO_NUMBER = 'NaN';

export interface NumberInputProps extends Omit<ComponentProps<'input'>, 'type' | 'value' | 'onChange'> {
  /** The number in JavaScript's own form; empty for none. */
  value: string | number;
  /** Gets the number in JavaScript's own form, "" for an empty field, or `NO_NUMBER`. */
  onChange: (text: string) => void;
}

/**
 * A field for one number. It is typed as the interface's language writes it, and stands as it was understood once the field
 * is left. The mouse's wheel belongs to the page.
 */
export function NumberInput({ value, onChange, onBlur, className, ...props }: NumberInputProps) {
  const { t, i18n } = useTranslation('common');
  const { language } = i18n;
  const field = useRef<HTMLInputElement>(null);
  const given = String(value);
  const [typed, setTyped] = useState<{ text: string; answer?: string }>();
  // What is typed stays while its number does; any other value comes from outside.
  if (typed && typed.answer === undefined) setTyped({ ...typed, answer: given });
  else if (typed && typed.answer !== given) setTyped(undefined);

  const isBad = given === NO_NUMBER || Number.isNaN(readTypedNumber(typed?.text ?? '', language));
  const reason = isBad ? t('number.unreadable', { example: writtenNumber(1234.5, language) }) : '';
  useEffect(() => field.current?.setCustomValidity(reason), [reason]);
  return (
    <Input
      ref={field}
      inputMode="decimal"
      autoComplete="off"
      aria-invalid={isBad}
      className={cn('tnum', className)}
      value={typed?.text ?? (given && !isBad ? writtenNumber(Number(given), language) : '')}
      onChange={event => {
        const { value: text } = event.target;
        setTyped({ text });
        onChange(String(readTypedNumber(text, language) ?? ''));
      }}
      onBlur={event => {
        // What couldn't be read stays to be mended.
        if (!isBad) setTyped(undefined);
        onBlur?.(event);
      }}
      {...props}
    />
  );
}
