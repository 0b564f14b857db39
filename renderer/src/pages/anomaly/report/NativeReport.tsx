/*
 * Lays out a structured report: a section for each charge type that was flagged, then a line with
 * the account type, group and currency. Each section shows the day's cost and its change, and
 * passes its contributors on to `ContributorList` with the day, charge type and context. If no
 * charge type was flagged, a note takes the place of the sections.
 */
import { useTranslation } from 'react-i18next';
import type { AnomalyCauseReport, AnomalyCauseSection } from '#page/api/anomalySubscription.ts';
import { displayKey } from '#page/components/displayKey.ts';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import type { AnomalyCauseContext } from './AnomalyCauseContext.ts';
import { ChangeAmount } from './ChangeAmount.tsx';
import type { ReportDay } from './ChargeItemDetails.tsx';
import { ContributorList } from './ContributorList.tsx';
import { Fact } from './Fact.tsx';

/**
 * `chargeType` is also the key under which the report holds that section, and `name` is a
 * translation key. The order here is the order on the page. `as const` keeps the literal types
 * that the lookup in the report relies on.
 */
const CHARGE_TYPES = [
  { chargeType: 'onDemand', name: 'anomaly.causeOnDemand' },
  { chargeType: 'subscription', name: 'anomaly.causeSubscription' },
] as const;

/** The engine's account of why a day was flagged: first what it cost, then what drove that. */
export function NativeReport({ report, ctx }: { report: AnomalyCauseReport; ctx: AnomalyCauseContext }) {
  const { t } = useTranslation('bills');
  // Anything but "invoice" is labelled as payment, including an absent bill type.
  const amountLabel = t(ctx.billType === 'invoice' ? 'anomaly.causeInvoice' : 'anomaly.causePayment');
  // `flatMap` filters and maps in one pass: a section that is absent or not flagged yields an
  // empty list and vanishes, so the rest needs no further checks.
  const sections = CHARGE_TYPES.flatMap(({ chargeType, name }) => {
    const section = report[chargeType];
    return section?.isAnomaly ? [{ section, chargeType, label: `${t(name)} · ${amountLabel}` }] : [];
  });
  const { groupKey = '' } = report;
  // A key such as "All Groups(region)" stands for the whole scope and not for one group, so it is
  // left out of the closing line. An empty key is left out likewise.
  const group = groupKey && !groupKey.startsWith('All Groups(') ? displayKey(ctx.groupBy, groupKey) : '';
  // Empty parts are dropped before joining, so no stray separators remain. The report's own
  // currency wins over that of the view.
  const context = [report.accountType, group, report.currency || ctx.currency].filter(Boolean).join(' · ');
  return (
    <div className="flex flex-col gap-5">
      {sections.length === 0 && (
        <p className="py-10 text-center text-muted-foreground">{t('anomaly.causeNoAnomaly')}</p>
      )}
      {sections.map(({ section, chargeType, label }) => (
        <ReportSection
          key={chargeType}
          label={label}
          section={section}
          ctx={ctx}
          day={report.timestamp.slice(0, 10)}
          chargeType={chargeType}
        />
      ))}
      {context && <p className="border-t border-rule pt-3 text-caption text-muted-foreground">{context}</p>}
    </div>
  );
}

/**
 * `day` arrives here cut to its first ten characters, so a report stamped "2024-03-01T08:00:00"
 * asks for usage up to "2024-03-01". A section without contributors passes an empty list, for
 * which `ContributorList` shows the given text.
 */
function ReportSection({ label, section, ...report }: ReportDay & { label: string; section: AnomalyCauseSection }) {
  const { t } = useTranslation('bills');
  // Picks the hint that speaks of cost centres when the view is grouped by unit.
  const isUnit = report.ctx.groupBy === 'unit';
  return (
    <section className="flex flex-col gap-3">
      <div className="rounded-card border border-border bg-foreground/3 px-4 py-3">
        <h3 className="mb-1 font-semibold">{label}</h3>
        <div className="flex items-end justify-between gap-4">
          <Fact label={t('anomaly.causeActualCost')}>
            <span className="tnum text-[26px] leading-8 font-semibold tracking-[-0.02em] wrap-anywhere">
              <MoneyFigures text={section.payment} />
            </span>
          </Fact>
          <Fact label={t('anomaly.causeCostChange')} className="items-end pb-1">
            <ChangeAmount value={section.changeAmount} />
          </Fact>
        </div>
      </div>
      <div>
        <h4 className="font-semibold">{t('anomaly.causeBreakdown')}</h4>
        <p className="text-caption text-muted-foreground">
          {t(isUnit ? 'anomaly.causeBreakdownHintUnit' : 'anomaly.causeBreakdownHint')}
        </p>
      </div>
      <ContributorList
        {...report}
        contributors={section.contributors ?? []}
        emptyText={t('anomaly.causeNoContributors')}
      />
    </section>
  );
}
