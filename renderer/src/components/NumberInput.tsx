import { type ComponentProps, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { namesOtherCurrency, readTypedNumber, understoodNumber, writtenNumber } from '#common/typedNumber.ts';
import { cn } from './classNames.ts';
import { Input } from './Input.tsx';

/** What a field tells of text that is no number. `Number` makes no amount of it. */
export const NO_NUMBER = 'NaN';

export interface NumberInputProps extends Omit<ComponentProps<'input'>, 'type' | 'value' | 'onChange'> {
  /** The number in JavaScript's own form; empty for none. */
  value: string | number;
  /** Gets the number in JavaScript's own form, "" for an empty field, or `NO_NUMBER`. */
  onChange: (text: string) => void;
  /** What the number can't be far from: it tells a decimal point from one that groups. */
  near?: number;
  /** What an amount of money is in: one that is typed or pasted with another currency isn't taken. */
  currency?: string;
}

/**
 * A field for one number. It is typed as the interface's language writes it, and what could be meant otherwise stands
 * above as it was understood, and in the field once it is left. The mouse's wheel belongs to the page.
 */
export function NumberInput({
  value,
  onChange,
  onBlur,
  onMouseDown,
  near,
  currency,
  className,
  ...props
}: NumberInputProps) {
  const { t, i18n } = useTranslation('common');
  const { language } = i18n;
  const field = useRef<HTMLInputElement>(null);
  const given = String(value);
  const written = () => (given && given !== NO_NUMBER ? writtenNumber(Number(given), language) : '');
  const [typed, setTyped] = useState<{ text: string; answer: string | null; language: string }>(() => ({
    text: written(),
    answer: given,
    language,
  }));
  const isTranslated = typed.language !== language && given !== NO_NUMBER;
  // What is typed stays as it is while its number and the language do; any other value comes from outside.
  if (typed.answer === null) setTyped({ ...typed, answer: given });
  else if (typed.answer !== given || isTranslated) setTyped({ text: written(), answer: given, language });

  const isForeign = (text: string) => currency !== undefined && namesOtherCurrency(text, currency);
  const read = (text: string) => (isForeign(text) ? NaN : readTypedNumber(text, language, near));
  const isBad = given === NO_NUMBER || Number.isNaN(read(typed.text));
  const problem = isForeign(typed.text)
    ? t('number.otherCurrency', { currency })
    : t('number.unreadable', { example: writtenNumber(1234.5, language) });
  const reason = isBad ? problem : '';
  useEffect(() => field.current?.setCustomValidity(reason), [reason]);
  const understood = isBad ? '' : understoodNumber(typed.text, language, near);
  return (
    <span className="group/number relative block min-w-0">
      <Input
        ref={field}
        inputMode="decimal"
        autoComplete="off"
        aria-invalid={isBad}
        className={cn('tnum', className)}
        value={typed.text}
        onChange={event => {
          const { value: text } = event.target;
          setTyped({ text, answer: null, language });
          onChange(String(read(text) ?? ''));
        }}
        onMouseDown={event => {
          // Nobody has chosen these yet, and what is typed beside them would be ten times as much: "0.95" after a 1 is 10.95.
          if (['0', '1'].includes(typed.text)) {
            // The browser would place its cursor after a click, too.
            event.preventDefault();
            event.currentTarget.focus();
            event.currentTarget.select();
          }
          onMouseDown?.(event);
        }}
        onBlur={event => {
          // What stood above is gone now: "4.447" alone may read as 4.45.
          if (understood) setTyped({ text: written(), answer: given, language });
          onBlur?.(event);
        }}
        {...props}
      />
      {(reason || understood) && (
        <output
          className={cn(
            'pointer-events-none absolute right-0 bottom-full z-10 mb-1 hidden w-max max-w-64 rounded-control border',
            'border-border bg-popover px-2 py-0.5 text-left text-caption group-focus-within/number:block',
            isBad ? 'text-destructive' : 'tnum text-muted-foreground',
          )}
        >
          {reason || `= ${understood}`}
        </output>
      )}
    </span>
  );
}
