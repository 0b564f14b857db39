/*
 * Shows a sheet in which a draft of the filters is edited and handed over only on Save. The outer
 * component deals with opening and closing; an inner one owns the draft and passes it through the
 * form, whose edits come back into it. Save reports the draft and then closes, Cancel just closes.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { BillFilters, DimensionFilter, TimePeriod } from '#common/billRecords.ts';
import { Button } from '#page/components/Button.tsx';
import { Sheet, SheetBody, SheetContent, SheetFooter, SheetHeader, SheetTitle } from '#page/components/Sheet.tsx';
import { BillsFiltersForm } from './BillsFiltersForm.tsx';

interface BillsFiltersDrawerProps extends BillFilters {
  open: boolean;
  onClose: () => void;
  accountId: string;
  /** YYYY-MM */
  month: string;
  /** What is offered, where that isn't what the month has. */
  timePeriod?: TimePeriod | undefined;
  /**
   * The one tag key that the form offers; empty offers all.
   */
  activeTagKey: string;
  /** For callers that filter by dimensions alone. */
  withoutTags?: boolean;
  /**
   * Gets the whole draft, changed or not; `tags` is undefined where there is no tag filter.
   */
  onSave: (dimensions: DimensionFilter[], tags: DimensionFilter | undefined) => void;
}

/** Edits a view's filters apart from it, until they are saved. */
export function BillsFiltersDrawer({ open, onClose, ...props }: BillsFiltersDrawerProps) {
  const { t } = useTranslation('bills');
  // Only closing is passed on, as opening is up to the caller's `open`.
  return (
    <Sheet open={open} onOpenChange={next => !next && onClose()}>
      <SheetContent showCloseButton aria-describedby={undefined}>
        <SheetHeader className="pr-12">
          <SheetTitle>{t('filters.title')}</SheetTitle>
        </SheetHeader>
        {/* Filters that change under an open drawer replace the draft. */}
        <Draft key={JSON.stringify([props.filterDimensions, props.filterTags])} onClose={onClose} {...props} />
      </SheetContent>
    </Sheet>
  );
}

function Draft({ onClose, onSave, filterDimensions, filterTags, ...form }: Omit<BillsFiltersDrawerProps, 'open'>) {
  const { t } = useTranslation('common');
  // Read from the props on the first render alone; later filters get in only because their new
  // `key` mounts the component afresh. A null tag filter becomes undefined, which is what the form
  // takes.
  const [draft, setDraft] = useState({ dimensions: filterDimensions, tags: filterTags ?? undefined });
  return (
    <>
      <SheetBody>
        <BillsFiltersForm
          {...form}
          dimensions={draft.dimensions}
          tags={draft.tags}
          onChange={(dimensions, tags) => setDraft({ dimensions, tags })}
        />
      </SheetBody>
      <SheetFooter>
        <Button variant="outline" onClick={onClose}>
          {t('action.cancel')}
        </Button>
        <Button
          onClick={() => {
            onSave(draft.dimensions, draft.tags);
            onClose();
          }}
        >
          {t('action.save')}
        </Button>
      </SheetFooter>
    </>
  );
}
