/*
 * Shows the range of rows, the page number and the buttons to move between pages. It is
 * controlled: a change goes out as a complete page object, and the display follows only when the
 * caller passes that page back.
 */
import { ChevronLeft, ChevronRight, ChevronsLeft, ChevronsRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '#page/components/IconButton.tsx';
import { Select } from '#page/components/Select.tsx';

export interface Page {
  /** From 0. */
  pageIndex: number;
  pageSize: number;
}

/**
 * Strings because the select works with them; the choice is turned into a number again. A new size
 * also returns to page 0, since the old index would point at other rows.
 */
const SIZES = ['10', '20', '30', '100'];

interface PagerProps {
  page: Page;
  total: number;
  onChange: (page: Page) => void;
}

export function Pager({ page: { pageIndex, pageSize }, total, onChange }: PagerProps) {
  const { t } = useTranslation('common');
  // 95 rows at 20 a page make 5 pages; no rows still make one, so the count reads 1 / 1.
  const pages = Math.max(1, Math.ceil(total / pageSize));
  // The range counts from 1: page index 4 of 95 rows at 20 a page gives 81–95, as the upper end is
  // capped by the total.
  const from = total === 0 ? 0 : pageIndex * pageSize + 1;
  const go = (next: number) => onChange({ pageIndex: next, pageSize });
  // An index past the end also counts as last, so that next stays disabled.
  const [first, last] = [pageIndex === 0, pageIndex >= pages - 1];
  return (
    <div className="tnum flex items-center gap-3 border-t border-rule px-3 py-1.5 text-caption text-muted-foreground">
      <span className="flex items-center gap-2 max-sm:hidden">
        {t('table.perPage')}
        <Select
          ariaLabel={t('table.perPage')}
          value={String(pageSize)}
          options={SIZES.map(size => ({ value: size, label: size }))}
          className="h-7 w-[68px] text-caption"
          onChange={size => onChange({ pageIndex: 0, pageSize: Number(size) })}
        />
      </span>
      <span className="max-sm:hidden">{`${from}–${Math.min((pageIndex + 1) * pageSize, total)} / ${total}`}</span>
      <span className="ml-auto flex items-center max-sm:mx-auto">
        <IconButton label={t('table.first')} className="max-sm:hidden" disabled={first} onClick={() => go(0)}>
          <ChevronsLeft aria-hidden />
        </IconButton>
        <IconButton label={t('table.prev')} disabled={first} onClick={() => go(pageIndex - 1)}>
          <ChevronLeft aria-hidden />
        </IconButton>
        <span className="px-2">{`${pageIndex + 1} / ${pages}`}</span>
        <IconButton label={t('table.next')} disabled={last} onClick={() => go(pageIndex + 1)}>
          <ChevronRight aria-hidden />
        </IconButton>
        <IconButton label={t('table.last')} className="max-sm:hidden" disabled={last} onClick={() => go(pages - 1)}>
          <ChevronsRight aria-hidden />
        </IconButton>
      </span>
    </div>
  );
}
