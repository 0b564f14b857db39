/*
 * Asks for the daily usage of one charge item up to the flagged day and draws it as a strip of
 * bars. The dates come from the calendar and not from the answer, so a day without data keeps its
 * place as a gap. `UsageHistory` builds the request and picks between loading, empty or failed,
 * and the bars; `UsageBars` matches points to dates and scales them.
 */
import { useTranslation } from 'react-i18next';
import { numberText } from '#common/numberText.ts';
import type { ContributorChargeItem } from '#page/api/anomalySubscription.ts';
import type { UsageHistoryPoint } from '#page/api/accountBillCalls.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useUsageHistory } from '#page/api/useUsageHistory.ts';
import { useChartTheme } from '#page/components/charts/useChartTheme.ts';
import type { ChargeType } from '../days/anomalyRange.ts';
import type { AnomalyCauseContext } from './AnomalyCauseContext.ts';
import { chargeItemIdentity, historyDates, scopedUsageIncludes } from './usageHistoryRequest.ts';

interface UsageHistoryProps {
  ctx: AnomalyCauseContext;
  /** The day in question. */
  day: string;
  chargeType: ChargeType;
  item: ContributorChargeItem;
  service: string;
}

/** How much of a charge item was used on each of the last days. */
export function UsageHistory({ ctx, day, chargeType, item, service }: UsageHistoryProps) {
  const { t } = useTranslation('bills');
  const { rbacAccessId } = useGrant();
  // Fourteen days, the flagged one last. An unreadable day gives an empty list, which stops the
  // request below.
  const dates = historyDates(day);
  // A service named behind the arrow in the item's name wins; `service` counts only when the name
  // has no arrow.
  const identity = chargeItemIdentity(item.name, service);
  // A missing or blank unit becomes an empty text, and no usage is asked for without a unit.
  const unit = item.usageUnit?.trim() ?? '';
  // Every part of the request must be known before it is made. The same flag guards the drawing,
  // which is why the first and last date can be read there without a check.
  const asked = dates.length > 0 && Boolean(identity.service && identity.chargeItem && unit);
  // The hook is called on each render, with `asked` to hold the request back. For 2024-03-01 the
  // bars start at 2024-02-17 and the request at 2024-02-16. The filters are narrowed to the view's
  // group and this one service, so the usage matches the scope of the report.
  const { data, loading, error } = useUsageHistory(
    ctx.accountId,
    {
      // One day more than is drawn, for the scale.
      timePeriod: { start: historyDates(day, dates.length + 1)[0] ?? '', end: dates.at(-1) ?? '' },
      granularity: 'daily',
      groupBy: ctx.groupBy,
      chargeType,
      includes: scopedUsageIncludes(ctx, identity.service),
      toCurrency: ctx.currency,
      hasLimit: false,
      usageHistory: { serviceName: identity.service, chargeItemName: identity.chargeItem, unit },
    },
    rbacAccessId,
    asked,
  );

  const title = t('anomaly.causeUsageHistory');
  return (
    <div className="px-3 py-2.5">
      <div className="flex items-baseline justify-between gap-3 text-[11px] text-muted-foreground">
        <span>{title}</span>
        <span>{unit}</span>
      </div>
      {asked && loading ? (
        <Note busy>{t('anomaly.causeUsageHistoryLoading')}</Note>
      ) : !asked || error || !data?.length ? (
        <Note>{error || t('anomaly.causeUsageHistoryEmpty')}</Note>
      ) : (
        <>
          <UsageBars dates={dates} points={data} unit={unit} label={title} />
          <div className="tnum mt-1.5 flex justify-between text-[11px] leading-4 text-muted-foreground">
            <span>{dates[0]!.slice(5)}</span>
            <span className="text-destructive">
              {t('anomaly.causeUsageHistoryAnomalyDay', { date: dates.at(-1)!.slice(5) })}
            </span>
          </div>
        </>
      )}
    </div>
  );
}

function Note({ busy, children }: { busy?: boolean; children: string }) {
  return (
    <p
      aria-busy={busy}
      className="flex min-h-24 items-center justify-center text-center text-caption text-muted-foreground"
    >
      {children}
    </p>
  );
}

/** Pixels of the strip and of its tallest bar; whatever was used can be seen. */
const [STRIP, TALLEST, LEAST] = [96, 88, 4];

interface UsageBarsProps {
  dates: readonly string[];
  points: readonly UsageHistoryPoint[];
  unit: string;
  label: string;
}

/**
 * Draws a bar per date, the last one in the warning colour as the flagged day. The strip counts as
 * a single image for assistive technology, and each day's figure is in its tooltip.
 */
function UsageBars({ dates, points, unit, label }: UsageBarsProps) {
  const { t } = useTranslation('bills');
  const { destructive, colors } = useChartTheme();
  // Keyed by the date alone, since the points may carry a time as well. Should two points fall on
  // one day, the later one in the list wins.
  const byDay = new Map(points.map(({ timestamp, usage }) => [timestamp.slice(0, 10), usage]));
  // The highest usage of all points, including the extra day that isn't drawn. If nothing was
  // used, 1 keeps the scale from being zero. With a scale of 50, a usage of 25 gives a bar of 44
  // pixels, and a usage of 1 would give 1.76 and is raised to 4.
  const scale = Math.max(0, ...byDay.values()) || 1;
  return (
    <div
      // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- drawn with elements, not a picture file
      role="img"
      aria-label={label}
      className="flex items-end gap-1"
      style={{ height: STRIP }}
    >
      {dates.map(date => {
        // Undefined means that the answer has no such day, which the tooltip says; zero is a known
        // figure and shows as such. Neither gets a bar.
        const usage = byDay.get(date);
        const text = usage === undefined ? t('anomaly.causeUsageHistoryNoDay') : `${numberText(usage)} ${unit}`;
        const asked = date === dates.at(-1);
        return (
          <span key={date} title={`${date} · ${text}`} className="flex h-full flex-1 items-end">
            {usage !== undefined && usage > 0 && (
              <span
                className="w-full rounded-t-[2px]"
                style={{
                  height: Math.max(LEAST, (usage / scale) * TALLEST),
                  background: asked ? destructive : colors[0],
                  opacity: asked ? 1 : 0.8,
                }}
              />
            )}
          </span>
        );
      })}
    </div>
  );
}
