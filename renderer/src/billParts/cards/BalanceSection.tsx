/*
 * Shows one account's prepaid balance with a status badge and, where it matters, how much is left
 * over or lacking. `balanceState` derives the status and the remainder from the bill and the
 * balance, and `looks` turns the status into badge, label and colour. For a provider without
 * balance support a neutral badge and a hint replace all of these.
 */
import { useTranslation } from 'react-i18next';
import type { ABill } from '#common/billRecords.ts';
import { EPSILON, formatCurrency } from '#common/money.ts';
import { Badge } from '#page/components/Badge.tsx';
import { cn } from '#page/components/classNames.ts';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import { providerSupportsBalance } from '#page/config/providers.ts';
import { balanceState } from './balanceState.ts';

interface BalanceSectionProps {
  abill: ABill;
  /**
   * Printed in its own currency, while the surplus or shortfall beside it is printed in the
   * bill's.
   */
  balance: { amount: number; currency: string };
  providerType: string;
  /** Whoever shows it draws the line above. */
  standalone?: boolean;
}

/**
 * Indexed by the status from `balanceState`, so a new status there needs an entry here.
 */
const looks = {
  arrears: { badge: 'destructive', label: 'overview.arrears', color: 'text-destructive' },
  low: { badge: 'warning', label: 'overview.lowBalance', color: 'text-warning' },
  sufficient: { badge: 'success', label: 'overview.sufficient', color: 'text-success' },
} as const;

/** What is left of an account's prepaid money. */
export function BalanceSection({ abill, balance, providerType, standalone = false }: BalanceSectionProps) {
  const { t } = useTranslation('bills');
  const supported = providerSupportsBalance(providerType);
  const { status, left } = balanceState(abill, balance.amount);
  const { badge, label, color } = looks[status];
  // A shortfall beyond rounding shows under every status, a surplus only under `sufficient`: with
  // 5 left and the status `low`, the badge stands alone.
  const shows = left < -EPSILON || (status === 'sufficient' && left > EPSILON);
  return (
    <section
      aria-label={t('overview.balance')}
      className={cn('px-4 py-3 text-caption', !standalone && 'border-t border-rule')}
    >
      <div className="flex items-center justify-between gap-2 text-muted-foreground">
        {t('overview.balance')}
        {supported ? (
          <Badge variant={badge}>{t(label)}</Badge>
        ) : (
          <Badge variant="secondary">{t('overview.balanceUnsupportedBadge')}</Badge>
        )}
      </div>
      {supported ? (
        <div className="tnum mt-1 flex flex-wrap items-baseline justify-between gap-x-3">
          <span className="text-body font-medium">
            <MoneyFigures text={formatCurrency(balance.amount, balance.currency)} />
          </span>
          {shows && (
            <span className={color}>
              {`${t(left > 0 ? 'overview.surplusLabel' : 'overview.shortfallLabel')} ${formatCurrency(Math.abs(left), abill.currency)}`}
            </span>
          )}
        </div>
      ) : (
        <p className="mt-1 text-muted-foreground">{t('overview.balanceUnsupportedHint')}</p>
      )}
    </section>
  );
}
