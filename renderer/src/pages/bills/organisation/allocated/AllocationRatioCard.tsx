import { useTranslation } from 'react-i18next';
import { OUR_YEARS } from '#page/components/longDates.ts';
import { mappingRatio, type UnitScope } from '#common/allocationMapping.ts';
import { askEach } from '#common/askEach.ts';
import { bucketsOf } from '#common/segments.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { isGone } from '#page/api/errorKind.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { HelpTip } from '#page/components/HelpTip.tsx';
import { NoValue } from '#page/components/NoValue.tsx';
import { Progress } from '#page/components/Progress.tsx';
import { useCurrentMonth } from '#page/components/useToday.ts';

interface AllocationRatioCardProps {
  /** Stands inside another card. */
  embedded?: boolean;
  domainId: string;
  rulesetId: string;
  /** First and last month, or a day in each. */
  start: string;
  end: string;
  /** Only what is given to this cost centre and those below it. */
  unit?: UnitScope | undefined;
  rbacAccessId?: string | undefined;
}

const AT_ONCE = 4;

/** How much of the costs the rules of each month give away. */
export function AllocationRatioCard({ embedded = false, start, end, unit, ...source }: AllocationRatioCardProps) {
  const { t, i18n } = useTranslation('bills');
  const [first, last] = [start.slice(0, 7), end.slice(0, 7)];
  const months = bucketsOf({ start: first, end: last }, 'monthly');
  const now = useCurrentMonth();
  // There is nothing to give away of a month to come.
  const begun = months.filter(month => month <= now);
  const { data, loading, cause, error, refresh } = useMappings(begun, source);
  // Who is shared an organisation never sees the rules of those that are mounted there.
  const isRefused = isGone(cause);

  const ratioOf = (month: string) => {
    const mapping = loading || error ? undefined : data?.get(month);
    return mapping ? mappingRatio(mapping, unit) : null;
  };
  const few = months.length <= 3;
  const isYearShown = first.slice(0, 4) !== last.slice(0, 4);
  const monthName = new Intl.DateTimeFormat(i18n.resolvedLanguage ?? 'en', {
    month: 'short',
    ...(isYearShown && { ...OUR_YEARS, year: 'numeric' }),
    timeZone: 'UTC',
  });
  const single = months.length === 1 ? ratioOf(first) : null;
  return (
    <section
      aria-label={t('allocation.ruleRatioTitle')}
      className={cn('@container min-w-0', !embedded && 'rounded-card border border-border bg-card px-4 py-3')}
    >
      <div className="flex items-center gap-1.5 text-caption text-muted-foreground">
        <h3>{t('allocation.ruleRatioTitle')}</h3>
        <HelpTip text={t('allocation.ruleRatioHelp')} />
        {!embedded && <span className="tnum ml-auto">{first === last ? first : `${first} — ${last}`}</span>}
      </div>
      {months.length > 1 ? (
        <dl
          className={cn('mt-1.5 grid grid-cols-3 gap-x-3 gap-y-1.5', !embedded && !few && '@min-[520px]:grid-cols-6')}
        >
          {months.map(month => (
            <div key={month} className="min-w-0">
              <dt className="relative truncate text-caption text-muted-foreground">
                <span aria-hidden>{monthName.format(new Date(`${month}-01`))}</span>
                <span className="sr-only">{month}</span>
              </dt>
              <dd>
                <Ratio value={ratioOf(month)} size={few && !embedded ? 'large' : 'small'} />
              </dd>
            </div>
          ))}
        </dl>
      ) : (
        <Ratio value={single} size={embedded ? 'medium' : 'large'} />
      )}
      {embedded && single !== null && <Progress aria-hidden className="mt-1.5" value={single * 100} />}
      <Footer
        loading={loading}
        error={isRefused ? null : error}
        refresh={refresh}
        isUnavailable={isRefused || (months.length === 1 && single === null)}
      />
    </section>
  );
}

const sizes = {
  large: 'text-headline font-semibold tracking-[-0.02em]',
  medium: 'text-[20px] leading-7 font-semibold tracking-[-0.01em]',
  small: 'text-body font-semibold',
};

function Ratio({ value, size }: { value: number | null; size: keyof typeof sizes }) {
  return (
    <div className={cn('tnum', sizes[size])}>
      {value === null ? (
        <NoValue />
      ) : (
        <>
          {(value * 100).toFixed(1)}
          <span className="font-normal text-muted-foreground">{'%'}</span>
        </>
      )}
    </div>
  );
}

interface FooterProps {
  loading: boolean;
  error: string | null;
  refresh: () => unknown;
  isUnavailable: boolean;
}

function Footer({ loading, error, refresh, isUnavailable }: FooterProps) {
  const { t } = useTranslation(['bills', 'common']);
  if (error) {
    return (
      <Button variant="outline" size="sm" className="mt-1.5" title={error} onClick={() => void refresh()}>
        {t('common:queryError.retry')}
      </Button>
    );
  }
  const text = loading ? t('loading') : isUnavailable && t('allocation.ruleRatioUnavailable');
  return (
    text && (
      <p aria-busy={loading} className="text-caption text-muted-foreground">
        {text}
      </p>
    )
  );
}

/** The rules of each month. */
function useMappings(
  months: readonly string[],
  { domainId, rulesetId, rbacAccessId }: Pick<AllocationRatioCardProps, 'domainId' | 'rulesetId' | 'rbacAccessId'>,
) {
  return useAsyncData(
    async ({ signal }) => {
      const mappingOf = async (month: string) => {
        const answer = await BillsService.getRulesetMonthlyMapping(domainId, rulesetId, month, rbacAccessId);
        return [month, requireQuerySuccess(answer).data?.monthlyMapping] as const;
      };
      return new Map(await askEach(months, mappingOf, { signal, atOnce: AT_ONCE }));
    },
    [domainId, rulesetId, months, rbacAccessId],
    { enabled: domainId !== '' && rulesetId !== '' },
  );
}
