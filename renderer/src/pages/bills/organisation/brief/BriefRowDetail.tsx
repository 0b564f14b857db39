import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { percentText } from '#common/percentText.ts';
import { Badge } from '#page/components/Badge.tsx';
import { BriefMoney } from '#page/components/money/BriefMoney.tsx';
import { labelled } from '#page/config/labelled.ts';
import type { BriefTopRow } from './briefRows.ts';

interface BriefRowDetailProps {
  row: BriefTopRow;
  currency: string;
  /** Of each month, where the brief covers a range. */
  showPeriods: boolean;
}

const percent = (coverage: number | null | undefined) =>
  typeof coverage === 'number' ? percentText(coverage * 100) : '—';

/** Where one of the dearest rows belongs, how much of it is borne here, and what it is made of. */
export function BriefRowDetail({ row, currency, showPeriods }: BriefRowDetailProps) {
  const { t } = useTranslation('bills');
  const { account, service, region, coverage, periods, details } = row;
  const lacksBase = coverage === null && periods.some(period => period.coverage === 0);
  return (
    <>
      <div className="mb-1.5 flex flex-wrap gap-1.5">
        {[account && labelled(t('download.account'), account), service, region].filter(Boolean).map(tag => (
          <Badge key={tag} variant="secondary" title={tag}>
            {tag}
          </Badge>
        ))}
      </div>
      {coverage !== undefined && (
        <Line label={t(periods.length > 1 ? 'allocation.ratioBlended' : 'allocation.ratio')}>{percent(coverage)}</Line>
      )}
      {lacksBase && <p className="pb-1 text-muted-foreground">{t('allocation.coverageMissingBase')}</p>}
      {showPeriods && periods.length > 0 && (
        <div className="mb-1 border-l border-rule pl-3">
          <div className="text-muted-foreground">{t('allocation.period')}</div>
          {periods.map(period => (
            <Line key={period.period} label={period.period}>
              {percent(period.coverage)}
            </Line>
          ))}
        </div>
      )}
      {details.map(({ key, label, hint, value }) => (
        <Line key={key} label={label} hint={hint}>
          {typeof value === 'number' ? <BriefMoney amount={value} currency={currency} /> : value}
        </Line>
      ))}
      {details.length === 0 && <p className="text-muted-foreground">{t('allocation.noData')}</p>}
    </>
  );
}

interface LineProps {
  label: string;
  hint?: string | undefined;
  children: ReactNode;
}

function Line({ label, hint, children }: LineProps) {
  return (
    <div className="flex justify-between gap-3 py-0.5">
      <div className="min-w-0">
        <div className="wrap-anywhere">{label}</div>
        {hint && <div className="tnum text-muted-foreground">{hint}</div>}
      </div>
      <span className="tnum whitespace-nowrap">{children}</span>
    </div>
  );
}
