import { ChevronLeft, ChevronRight } from 'lucide-react';
import { type ReactNode, useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import { DialogBody, DialogFooter } from '#page/components/Dialog.tsx';
import { CALENDAR_DAY_PAGE_SIZE } from './DayDetail.ts';

interface DayPageProps {
  /** The day is still to come, which its foot explains. */
  forecast?: boolean;
  /** From 0. */
  page: number;
  /** How much all pages hold: the number, and the words for it. Absent while that isn't known. */
  count?: { value: number; text: string } | undefined;
  /** The page is on its way; the count is that of the page before. */
  busy?: boolean;
  /** The page could not be read: a further one would not fare better. */
  failed?: boolean;
  onPageChange: (page: number) => void;
  children: ReactNode;
}

/** One page of what makes up a day's cost. */
export function DayPage(props: DayPageProps) {
  const { forecast = false, page, count, busy = false, failed = false, onPageChange, children } = props;
  const { t } = useTranslation('bills');
  const pages = count ? Math.max(1, Math.ceil(count.value / CALENDAR_DAY_PAGE_SIZE)) : undefined;
  // There may be less than when the page was chosen.
  useEffect(() => {
    if (!busy && pages && page >= pages) onPageChange(pages - 1);
  }, [busy, pages, page, onPageChange]);
  return (
    <>
      {/* Another page starts at its top. */}
      <DialogBody key={page}>{children}</DialogBody>
      {forecast && (
        <p className="shrink-0 border-t border-rule px-5 py-2 text-caption text-muted-foreground">
          {t('costCalendar.forecastHint')}
        </p>
      )}
      {pages && (
        <DialogFooter className="tnum py-2 text-caption text-muted-foreground">
          {busy ? '—' : count?.text}
          <div className="flex items-center gap-1">
            <Button variant="ghost" size="sm" disabled={busy || page === 0} onClick={() => onPageChange(page - 1)}>
              <ChevronLeft aria-hidden />
              {t('common:table.prev')}
            </Button>
            {`${page + 1} / ${Math.max(pages, page + 1)}`}
            <Button
              variant="ghost"
              size="sm"
              disabled={busy || failed || page + 1 >= pages}
              onClick={() => onPageChange(page + 1)}
            >
              {t('common:table.next')}
              <ChevronRight aria-hidden />
            </Button>
          </div>
        </DialogFooter>
      )}
    </>
  );
}
