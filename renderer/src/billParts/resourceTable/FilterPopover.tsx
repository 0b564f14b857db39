/*
 * Shows a button that opens a popover with the bill filters form. Open state and filters belong to
 * the caller: the form gets the present values and reports changes through onChange, without an
 * apply step. The number of filters in force stands on the button, and clearing is offered only
 * while it is above zero.
 */
import { ListFilter } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { DimensionFilter } from '#common/billRecords.ts';
import { Button } from '#page/components/Button.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#page/components/Popover.tsx';
import { BillsFiltersForm } from '../controls/BillsFiltersForm.tsx';

interface FilterPopoverProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  accountId: string;
  rbacAccessId: string;
  /** YYYY-MM */
  month: string;
  /**
   * Each entry counts as one filter, however many values it has.
   */
  dimensions: DimensionFilter[];
  tag: DimensionFilter | undefined;
  /**
   * Receives dimensions and tag together, so both have to be stored from one call; clearing passes
   * an empty list and undefined.
   */
  onChange: (dimensions: DimensionFilter[], tag: DimensionFilter | undefined) => void;
}

/** Narrows an account's rows; every change holds at once. */
export function FilterPopover({
  open,
  onOpenChange,
  accountId,
  rbacAccessId,
  month,
  dimensions,
  tag,
  onChange,
}: FilterPopoverProps) {
  const { t } = useTranslation('vt');
  // A tag filter counts once its key is set: two dimensions and a tag with a key give 3, the same
  // tag without a key 2.
  const count = dimensions.length + (tag?.key ? 1 : 0);
  return (
    <Popover open={open} onOpenChange={onOpenChange}>
      <PopoverTrigger asChild>
        <Button variant="ghost" size="sm">
          <ListFilter aria-hidden />
          {t('account.filter')}
          {count > 0 && (
            <span className="tnum rounded-full bg-brand/16 px-1.5 text-[11px] leading-4 text-brand">{count}</span>
          )}
        </Button>
      </PopoverTrigger>
      <PopoverContent
        className="flex w-[min(560px,calc(100vw-32px))] flex-col"
        onOpenAutoFocus={event => event.preventDefault()}
      >
        <div className="flex h-10 shrink-0 items-center justify-between border-b border-rule px-4">
          <span className="font-semibold">{t('editor.filterTitle')}</span>
          {count > 0 && (
            <button type="button" className="text-brand hover:underline" onClick={() => onChange([], undefined)}>
              {t('editor.clearFilter')}
            </button>
          )}
        </div>
        <div className="max-h-[60vh] overflow-y-auto p-4">
          <BillsFiltersForm
            accountId={accountId}
            rbacAccessId={rbacAccessId}
            month={month}
            dimsAllMonths
            dimensions={dimensions}
            tags={tag}
            onChange={onChange}
          />
        </div>
      </PopoverContent>
    </Popover>
  );
}
