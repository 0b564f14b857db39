/*
 * Renders a note below a calendar of daily costs about accounts known only by month, and a dialog
 * that lists them. The props alone decide which sentence appears; the one piece of state is
 * whether the dialog is open. Loading and failure take precedence over the list, both for the
 * sentence and for the button that opens the dialog. Amounts per account appear only when the
 * period consists of whole months.
 */
import { Info } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { MonthlyOnlyAccount } from '#common/estimates.ts';
import { formatCurrency } from '#common/money.ts';
import { distinctNames } from '#common/distinctNames.ts';
import { Badge } from '#page/components/Badge.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { BriefMoney } from '#page/components/money/BriefMoney.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';

interface DailyCoverageProps {
  monthlyOnly: readonly MonthlyOnlyAccount[];
  /** Which accounts there are is still being read. */
  loading: boolean;
  /**
   * Checked after `loading`, so a failed read that is being repeated shows as loading.
   */
  failed: boolean;
  /** The period is made of whole months. */
  isWhole: boolean;
  currency: string;
  /** What neither the days nor the monthly accounts explain. */
  difference: number | undefined;
}

/** Says which accounts a calendar of costs leaves out. */
export function DailyCoverage({ monthlyOnly, loading, failed, isWhole, currency, difference }: DailyCoverageProps) {
  const { t } = useTranslation('bills');
  const [open, setOpen] = useState(false);
  // Looked up by account id in the dialog's rows.
  const names = distinctNames(monthlyOnly);
  // Adds up the accounts without regard to `available`, and starts from 0 so that an empty list
  // gives a formatted zero instead of throwing.
  const amount = formatCurrency(
    monthlyOnly.reduce((sum, account) => sum + account.amount, 0),
    currency,
  );
  // Picks the translation key's last part; the order of the checks matters. While loading or after
  // a failure an empty list proves nothing, so those cases come first. The length is tested before
  // `every`, which is true for an empty list and would otherwise announce monthly accounts where
  // there are none. One unavailable account among three is enough for `calendarMonthlyPending`.
  function text() {
    if (loading) return 'checkingCoverage';
    if (failed) return 'coverageFailed';
    if (!monthlyOnly.length) return 'dailyScope';
    if (!isWhole) return 'calendarPartialRange';
    return monthlyOnly.every(({ available }) => available) ? 'calendarMonthlyOnly' : 'calendarMonthlyPending';
  }
  return (
    <div aria-live="polite" className="flex gap-1.5 border-t border-rule px-4 py-2 text-[11px] leading-[14px]">
      <Info aria-hidden className="size-3 shrink-0 text-muted-foreground" />
      <div className="min-w-0 flex-1 text-muted-foreground">
        <div className="flex justify-between gap-3 text-foreground">
          {t('aggregateBrief.coverageTitle')}
          {!loading && !failed && monthlyOnly.length > 0 && (
            <button type="button" className="text-brand hover:underline" onClick={() => setOpen(true)}>
              {t('aggregateBrief.monthlyAccountsLink', { count: monthlyOnly.length })}
            </button>
          )}
        </div>
        <p>{t(`aggregateBrief.${text()}`, { amount })}</p>
        {difference !== undefined && (
          <p>{t('aggregateBrief.remainingDifference', { amount: formatCurrency(difference, currency) })}</p>
        )}
      </div>
      <Dialog open={open} onOpenChange={setOpen}>
        <DialogContent className="max-w-md">
          <DialogHeader>
            <DialogTitle>{t('aggregateBrief.monthlyAccountsTitle')}</DialogTitle>
            <DialogDescription>
              {t(isWhole ? 'aggregateBrief.monthlyAccountsHelp' : 'aggregateBrief.partialRangeHelp')}
            </DialogDescription>
          </DialogHeader>
          <DialogBody>
            <ul>
              {monthlyOnly.map(account => (
                <li key={account.id} className="flex items-center gap-2.5 border-t border-rule py-2 first:border-0">
                  <ProviderLogo type={account.type} />
                  <span className="min-w-0 flex-1 truncate">{names.get(account.id)}</span>
                  {isWhole &&
                    (account.available ? (
                      <BriefMoney amount={account.amount} currency={currency} />
                    ) : (
                      <Badge variant="secondary">{t('aggregateBrief.monthUnavailable')}</Badge>
                    ))}
                </li>
              ))}
            </ul>
          </DialogBody>
        </DialogContent>
      </Dialog>
    </div>
  );
}
