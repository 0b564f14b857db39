/*
 * States how many rows are selected and offers the next step. With all unset it counts the page
 * and offers the total, e.g. 20 selected and 95 to select; with all set it counts the total and
 * offers to clear.
 */
import { useTranslation } from 'react-i18next';

interface SelectionBannerProps {
  all: boolean;
  onPage: number;
  total: number;
  onSelectAll: () => void;
  onClear: () => void;
}

/** From the rows of a page to all that match. */
export function SelectionBanner({ all, onPage, total, onSelectAll, onClear }: SelectionBannerProps) {
  const { t } = useTranslation('bills');
  return (
    <>
      {t(all ? 'allocation.edit.allSelected' : 'allocation.edit.pageSelected', { count: all ? total : onPage })}{' '}
      <button type="button" className="font-medium text-brand hover:underline" onClick={all ? onClear : onSelectAll}>
        {all ? t('allocation.edit.clearSelection') : t('allocation.edit.selectAllMatching', { count: total })}
      </button>
    </>
  );
}
