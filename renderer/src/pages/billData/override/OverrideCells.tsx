import { RotateCcw } from 'lucide-react';
import { createContext, use, useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { getCurrencySymbol } from '#common/money.ts';
import type { BillOverrideRow } from '#page/api/AccountService.ts';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { Input } from '#page/components/Input.tsx';
import { NoValue } from '#page/components/NoValue.tsx';
import { groupOf, isOverridden, NO_NUMBER, type OverrideDraft, overrideText } from './overrideDraft.ts';

interface DraftContextValue {
  draft: OverrideDraft;
  edit: (group: string, text: string) => void;
}

/** Reaches the cells past the table, whose columns stay the same while somebody types. */
export const DraftContext = createContext<DraftContextValue>({ draft: {}, edit: () => {} });

export function OverrideInput({ row }: { row: BillOverrideRow }) {
  const { t } = useTranslation('bills');
  const { draft, edit } = use(DraftContext);
  const { groupKey, currency } = row.origin;
  const text = overrideText(row, draft);
  const overridden = isOverridden(text);
  const isBad = text === NO_NUMBER;
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => {
    // A number field that holds other text reports "" as its value, so React leaves that text there when it is set to
    // "".
    if (text === '' && field.current?.validity.badInput) field.current.value = '';
  }, [text]);
  return (
    <span className="relative my-1 inline-block w-36 align-middle">
      <span
        aria-hidden
        className={cn(
          'pointer-events-none absolute inset-y-0 left-2.5 flex items-center',
          overridden ? 'text-warning' : 'text-muted-foreground',
        )}
      >
        {getCurrencySymbol(currency)}
      </span>
      <Input
        ref={field}
        type="number"
        inputMode="decimal"
        step="any"
        aria-label={`${t('management.overrideHeader')} · ${groupKey.key}`}
        placeholder={t('management.overridePlaceholder')}
        className={cn(
          'tnum h-7 pr-2 pl-9 text-right [&::-webkit-inner-spin-button]:appearance-none',
          overridden && 'border-warning/60 bg-warning/8 font-medium text-warning',
        )}
        aria-invalid={isBad}
        value={isBad ? '' : text}
        // A change from empty to no number is none to onChange.
        onInput={({ currentTarget: { validity, value } }) => edit(groupOf(row), validity.badInput ? NO_NUMBER : value)}
      />
    </span>
  );
}

export function RemoveOverride({ row }: { row: BillOverrideRow }) {
  const { t } = useTranslation('bills');
  const { draft, edit } = use(DraftContext);
  if (!isOverridden(overrideText(row, draft))) return <NoValue />;
  return (
    <IconButton
      label={t('management.overrideDelete')}
      className="inline-grid align-middle"
      onClick={() => edit(groupOf(row), '')}
    >
      <RotateCcw aria-hidden />
    </IconButton>
  );
}
