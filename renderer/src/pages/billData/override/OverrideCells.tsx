import { RotateCcw } from 'lucide-react';
import { createContext, use } from 'react';
import { useTranslation } from 'react-i18next';
import { getCurrencySymbol } from '#common/money.ts';
import type { BillOverrideRow } from '#page/api/AccountService.ts';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { NumberInput } from '#page/components/NumberInput.tsx';
import { NoValue } from '#page/components/NoValue.tsx';
import { groupOf, isOverridden, type OverrideDraft, overrideText } from './overrideDraft.ts';

interface DraftContextValue {
  draft: OverrideDraft;
  edit: (group: string, text: string) => void;
}

/** Reaches the cells past the table, whose columns stay the same while somebody types. */
export const DraftContext = createContext<DraftContextValue>({ draft: {}, edit: () => {} });

export function OverrideInput({ row, name }: { row: BillOverrideRow; name: string }) {
  const { t } = useTranslation('bills');
  const { draft, edit } = use(DraftContext);
  const text = overrideText(row, draft);
  const overridden = isOverridden(text);
  return (
    <span className="relative my-1 inline-block w-36 align-middle">
      <span
        aria-hidden
        className={cn(
          'pointer-events-none absolute inset-y-0 left-2.5 flex items-center',
          overridden ? 'text-warning' : 'text-muted-foreground',
        )}
      >
        {getCurrencySymbol(row.origin.currency)}
      </span>
      <NumberInput
        aria-label={`${t('management.overrideHeader')} · ${name}`}
        placeholder={t('management.overridePlaceholder')}
        className={cn(
          'h-7 pr-2 pl-9 text-right',
          overridden && 'border-warning/60 bg-warning/8 font-medium text-warning',
        )}
        value={text}
        onChange={next => edit(groupOf(row), next)}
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
