import { ChevronLeft, ChevronRight, RefreshCw, Search } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { writtenNumber } from '#common/typedNumber.ts';
import type { DatedRates, ExchangeRateEntry, ExchangeSet } from '#page/api/ExchangeService.ts';
import { Badge } from '#page/components/Badge.tsx';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { CurrencyFlag } from '#page/components/CurrencyFlag.tsx';
import { IconButton } from '#page/components/IconButton.tsx';
import { Input } from '#page/components/Input.tsx';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { labelled } from '#page/config/labelled.ts';
import { currencyNames } from './currencyNames.ts';
import { RateEditDialog } from './RateEditDialog.tsx';
import { changeText, effectiveRate, rateIn, windowOf } from './rates.ts';
import { Sparkline } from './Sparkline.tsx';
import { OUR_YEARS } from '#page/components/longDates.ts';

interface ExchangeTableProps {
  set: ExchangeSet;
  onRefresh: () => void;
  refreshing?: boolean;
  focused: string | undefined;
  onFocus: (currency: string) => void;
}

interface Edited {
  date: string;
  rate: ExchangeRateEntry;
}

/** What each currency is worth, month by month; any rate can be replaced. */
export function ExchangeTable({ set, onRefresh, refreshing = false, focused, onFocus }: ExchangeTableProps) {
  const { t, i18n } = useTranslation('pages');
  const { ref, compact } = useOverflowMode(900);
  const [search, setSearch] = useState('');
  const [wantedOffset, setOffset] = useState(0);
  const [edited, setEdited] = useState<Edited | null>(null);

  const lists = [...(set.byDate ?? [])].sort((one, other) => (one.date < other.date ? -1 : 1));
  const span = compact ? 3 : 6;
  const { shown, previous, year, offset, maxOffset } = windowOf(lists, span, wantedOffset);
  const newest = shown.at(-1);
  const base = set.baseCode.toUpperCase() || 'USD';
  const nameOf = currencyNames(i18n.language);
  const currencies = (lists.at(-1)?.rateList ?? []).map(({ currencyCode }) => currencyCode);
  const wanted = search.trim().toLowerCase();
  const rows = currencies.filter(code => `${code}\n${nameOf(code)}`.toLowerCase().includes(wanted));

  const monthFormat = new Intl.DateTimeFormat(i18n.language, { ...OUR_YEARS, month: 'short', year: '2-digit' });
  const monthText = ({ date }: DatedRates) => monthFormat.format(new Date(`${date.slice(0, 7)}-15T00:00:00`));
  const heading = 'h-8 px-3 text-right text-[11px] font-medium whitespace-nowrap text-muted-foreground uppercase';
  return (
    <section ref={ref} aria-label={t('exchange.title')} className="rounded-card border border-border bg-card">
      <header className="flex flex-wrap items-center gap-x-3 gap-y-2 px-4 py-2">
        <h2 className="text-title font-semibold">{t('exchange.title')}</h2>
        <span className="text-caption text-muted-foreground">
          {`${t('exchange.ratesCount', { count: currencies.length })} · 1 ${base} =`}
        </span>
        <div className="relative ml-auto w-44">
          <Search aria-hidden className="pointer-events-none absolute top-2 left-2.5 size-4 text-muted-foreground" />
          <Input
            value={search}
            aria-label={t('exchange.searchCurrency')}
            placeholder={t('exchange.searchCurrency')}
            className="h-8 pl-8"
            onChange={event => setSearch(event.target.value)}
          />
        </div>
        <div className="tnum flex items-center gap-1 font-medium">
          <IconButton
            label={t('exchange.earlier')}
            disabled={offset >= maxOffset}
            onClick={() => setOffset(offset + span)}
          >
            <ChevronLeft aria-hidden />
          </IconButton>
          <span className="min-w-32 text-center">
            {newest ? `${monthText(shown[0]!)} – ${monthText(newest)}` : '—'}
          </span>
          <IconButton
            label={t('exchange.later')}
            disabled={offset === 0}
            onClick={() => setOffset(Math.max(0, offset - span))}
          >
            <ChevronRight aria-hidden />
          </IconButton>
        </div>
        <Button
          variant="ghost"
          size="sm"
          disabled={refreshing}
          aria-label={t('common:action.refresh')}
          onClick={onRefresh}
        >
          <RefreshCw aria-hidden className={cn(refreshing && 'motion-safe:animate-spin')} />
          {!compact && t('common:action.refresh')}
        </Button>
      </header>
      <div className="overflow-x-auto">
        <table className="tnum w-full">
          <thead className="border-t border-rule">
            <tr>
              <th className={cn(heading, 'sticky left-0 bg-card pl-4 text-left')}>{t('exchange.currency')}</th>
              {shown.map(list => (
                <th key={list.date} title={list.date} className={cn(heading, !list.isOld && 'text-foreground')}>
                  {!list.isOld && (
                    <Badge variant="success" className="mr-2 normal-case">
                      {t('exchange.newest')}
                    </Badge>
                  )}
                  {monthText(list)}
                </th>
              ))}
              <th className={heading}>{t('exchange.mom')}</th>
              {!compact && <th className={cn(heading, 'pr-4')}>{t('exchange.trend')}</th>}
            </tr>
          </thead>
          <tbody>
            {rows.map(code => (
              <tr
                key={code}
                aria-selected={code === focused}
                className={cn(
                  'group h-9 cursor-pointer border-t border-rule hover:bg-accent',
                  code === focused && 'bg-accent',
                )}
                onClick={() => onFocus(code)}
              >
                {/* The months pass below it, and a long name gives way to them. */}
                <td
                  className={cn(
                    'sticky left-0 w-full max-w-0 min-w-36 bg-card pl-4 group-hover:bg-accent',
                    code === focused && 'bg-accent shadow-[inset_2px_0_0_var(--color-brand)]',
                  )}
                >
                  <button type="button" className="flex max-w-full items-center gap-2.5" onClick={() => onFocus(code)}>
                    <CurrencyFlag currency={code} />
                    <span className="font-medium">{code}</span>
                    {!compact && (
                      <span title={nameOf(code)} className="ml-1.5 truncate text-muted-foreground">
                        {nameOf(code)}
                      </span>
                    )}
                  </button>
                </td>
                {shown.map(list => (
                  <td key={list.date} className="px-3 text-right">
                    <RateCell
                      rate={rateIn(list, code)}
                      onEdit={code === base ? undefined : rate => setEdited({ date: list.date, rate })}
                    />
                  </td>
                ))}
                <td className="px-3 text-right text-muted-foreground">
                  {changeText(rateIn(newest, code), rateIn(previous, code))}
                </td>
                {!compact && (
                  <td className="pr-4 pl-3 text-right">
                    <Sparkline
                      values={year.flatMap(list => {
                        const rate = rateIn(list, code);
                        return rate ? [effectiveRate(rate)] : [];
                      })}
                    />
                  </td>
                )}
              </tr>
            ))}
          </tbody>
        </table>
        {wanted && rows.length === 0 && (
          <p className="border-t border-rule px-4 py-6 text-center text-muted-foreground">
            {t('common:state.noResults')}
          </p>
        )}
      </div>
      {edited && (
        <RateEditDialog
          key={`${edited.date} ${edited.rate.currencyCode}`}
          {...edited}
          onClose={() => setEdited(null)}
          onSaved={onRefresh}
        />
      )}
    </section>
  );
}

function RateCell({
  rate,
  onEdit,
}: {
  rate: ExchangeRateEntry | undefined;
  /** Missing for the base currency, in which all rates are told. */
  onEdit: ((rate: ExchangeRateEntry) => void) | undefined;
}) {
  const { t, i18n } = useTranslation('pages');
  if (!rate) return '—';
  // As the field takes it, where "151.274" may mean a thousand times as much.
  const written = (value: number) => writtenNumber(value, i18n.language);
  if (!onEdit) return written(effectiveRate(rate));
  const title = rate.overridden
    ? `${labelled(t('exchange.sysRate'), written(rate.rate))} · ${labelled(t('exchange.userRate'), written(rate.userRate))}`
    : t('exchange.editRate');
  return (
    <button
      type="button"
      title={title}
      className={cn(
        'select-text hover:underline',
        rate.overridden && 'text-destructive underline decoration-dashed underline-offset-4',
      )}
      onClick={event => {
        event.stopPropagation();
        // Whoever drags over the rate selects it.
        const selects = event.detail > 0 && getSelection()?.isCollapsed === false;
        if (!selects) onEdit(rate);
      }}
    >
      {written(effectiveRate(rate))}
    </button>
  );
}
