/*
 * Reads the balance in the bill's currency, compares it with the bill through balanceState and
 * turns the resulting status into a badge, a colour and a surplus or shortfall. A provider without
 * balance support gets a neutral badge and a hint in place of the figures. A failed read shows its
 * error with a retry, but only while there is no balance to show.
 */
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import type { ABill } from '#common/billRecords.ts';
import { EPSILON, formatCurrency } from '#common/money.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useBillBalance } from '#page/api/useBillBalance.ts';
import { Badge } from '#page/components/Badge.tsx';
import { MoneyFigures } from '#page/components/money/MoneyFigures.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { providerSupportsBalance } from '#page/config/providers.ts';
import { balanceState } from './balanceState.ts';

interface BalanceSectionProps {
  account: Pick<ProvAccount, 'id' | 'type'>;
  /**
   * The currency does two jobs: it selects the balance to read and labels the surplus or
   * shortfall.
   */
  abill: Pick<ABill, 'payment' | 'arrears' | 'currency'>;
}

/**
 * Keyed by the status that balanceState returns, so a new status needs an entry here.
 */
const looks = {
  arrears: { badge: 'destructive', label: 'overview.arrears', color: 'text-destructive' },
  low: { badge: 'warning', label: 'overview.lowBalance', color: 'text-warning' },
  sufficient: { badge: 'success', label: 'overview.sufficient', color: 'text-success' },
} as const;

/** What is left of an account's prepaid money, and whether it lasts for what is still expected of a bill. */
export function BalanceSection({ account: { id, type }, abill }: BalanceSectionProps) {
  const { t } = useTranslation('bills');
  const { rbacAccessId } = useGrant();
  const read = useBillBalance(id, abill.currency, rbacAccessId);
  const balance = read.data?.data?.balance;
  const supported = providerSupportsBalance(type);
  // Nothing is rendered while there is neither a balance nor an error, which covers both a read
  // under way and an answer without a balance.
  if (!balance && !read.cause) return null;

  const state = balance && balanceState(abill, balance.amount);
  const look = state && looks[state.status];
  // A shortfall shows under any status, a surplus only under "sufficient". With 20 left and the
  // status "low" the badge stands alone; with -20 left the text reads as a shortfall of 20, the
  // sign being carried by the label. Differences within EPSILON count as zero and show nothing.
  const shows = state && (state.left < -EPSILON || (state.status === 'sufficient' && state.left > EPSILON));
  // The badge follows the same cases as the body below: by status where balances are supported,
  // neutral where they are not, and none when the read failed without a balance.
  return (
    <section aria-label={t('overview.balance')} className="mt-auto border-t border-rule px-4 py-3 text-caption">
      <div className="flex items-center justify-between gap-2 text-muted-foreground">
        {t('overview.balance')}
        {supported
          ? look && <Badge variant={look.badge}>{t(look.label)}</Badge>
          : balance && <Badge variant="secondary">{t('overview.balanceUnsupportedBadge')}</Badge>}
      </div>
      {!balance ? (
        <RefreshStatus error={read.cause} onRetry={read.refresh} />
      ) : supported ? (
        <div className="tnum mt-1 flex flex-wrap items-baseline justify-between gap-x-3">
          <span className="text-body font-medium">
            <MoneyFigures text={formatCurrency(balance.amount, balance.currency)} />
          </span>
          {shows && (
            <span className={look!.color}>
              {`${t(state.left > 0 ? 'overview.surplusLabel' : 'overview.shortfallLabel')} ${formatCurrency(Math.abs(state.left), abill.currency)}`}
            </span>
          )}
        </div>
      ) : (
        <p className="mt-1 text-muted-foreground">{t('overview.balanceUnsupportedHint')}</p>
      )}
    </section>
  );
}
