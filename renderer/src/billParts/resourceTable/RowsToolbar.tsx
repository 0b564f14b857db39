/*
 * Lays out the bar above a table: refresh, a slot, the search field, another slot, and at the
 * right edge the switch for uniform columns with a last slot. Search text and the switch are
 * controlled from outside; typing goes straight to state.setSearchInput, with no delay added here.
 * The bar wraps when it runs out of width.
 */
import { RefreshCw, Search } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { Input } from '#page/components/Input.tsx';
import { Switch } from '#page/components/Switch.tsx';
import type { RowState } from './useRowQuery.ts';

interface RowsToolbarProps {
  state: RowState;
  searchPlaceholder: string;
  /**
   * Only spins the icon; refresh can still be pressed meanwhile.
   */
  isFetching: boolean;
  /**
   * The result is discarded with void, so a returned promise isn't awaited and has to deal with
   * its own failure.
   */
  onRefresh: () => unknown;
  /** How many columns say the same in every row. */
  sameCount: number;
  /**
   * Sets the switch's position; whether the switch is there at all depends on sameCount.
   */
  showSame: boolean;
  setShowSame: (show: boolean) => void;
  start?: ReactNode;
  extra?: ReactNode;
  end?: ReactNode;
}

/** Above the rows: refresh, search, and whatever else the editor offers. */
export function RowsToolbar({
  state,
  searchPlaceholder,
  isFetching,
  onRefresh,
  sameCount,
  showSame,
  setShowSame,
  start,
  extra,
  end,
}: RowsToolbarProps) {
  const { t } = useTranslation('vt');
  // Goes into the tooltip only; count lets i18next choose the plural form.
  const shownText = t(showSame ? 'account.shownSameValueColumns' : 'account.hiddenSameValueColumns', {
    count: sameCount,
  });
  return (
    <div className="flex min-h-11 flex-wrap items-center gap-x-2 gap-y-1.5 border-b border-rule px-2 py-1.5">
      <IconButton label={t('common:refresh')} onClick={() => void onRefresh()}>
        <RefreshCw aria-hidden className={cn(isFetching && 'animate-spin')} />
      </IconButton>
      {start}
      <div className="relative w-64 max-w-full">
        <Search
          aria-hidden
          className="pointer-events-none absolute top-1/2 left-2.5 size-3.5 -translate-y-1/2 text-muted-foreground"
        />
        <Input
          value={state.searchInput}
          aria-label={searchPlaceholder}
          placeholder={searchPlaceholder}
          className="h-8 pl-8"
          onChange={event => state.setSearchInput(event.target.value)}
        />
      </div>
      {extra}
      <div className="ml-auto flex items-center gap-3">
        {sameCount > 0 && (
          <label
            className="flex items-center gap-2 text-caption text-muted-foreground"
            title={`${t('account.showSameValueColumns')} · ${shownText}`}
          >
            <Switch
              size="sm"
              checked={showSame}
              aria-label={t('account.showSameValueColumns')}
              onCheckedChange={setShowSame}
            />
            {t('account.sameValueColumnsShort')}
          </label>
        )}
        {end}
      </div>
    </div>
  );
}
