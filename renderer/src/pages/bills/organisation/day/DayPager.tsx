import { ChevronLeft, ChevronRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import { DialogFooter } from '#page/components/Dialog.tsx';

interface DayPagerProps {
  /** From 0. */
  page: number;
  /** On all pages. */
  count: number;
  pageSize: number;
  loading: boolean;
  failed: boolean;
  onPageChange: (page: number) => void;
}

export function DayPager({ page, count, pageSize, loading, failed, onPageChange }: DayPagerProps) {
  const { t } = useTranslation(['bills', 'common']);
  const isLast = (page + 1) * pageSize >= count;
  return (
    <DialogFooter className="tnum py-2 text-caption text-muted-foreground">
      {t('subscriptionCalendar.count', { count })}
      <div className="flex items-center gap-1">
        <Button variant="ghost" size="sm" disabled={loading || page === 0} onClick={() => onPageChange(page - 1)}>
          <ChevronLeft aria-hidden />
          {t('common:table.prev')}
        </Button>
        {`${page + 1} / ${Math.max(1, Math.ceil(count / pageSize))}`}
        <Button variant="ghost" size="sm" disabled={loading || failed || isLast} onClick={() => onPageChange(page + 1)}>
          {t('common:table.next')}
          <ChevronRight aria-hidden />
        </Button>
      </div>
    </DialogFooter>
  );
}
