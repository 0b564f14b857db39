/*
 * Shows a modal list of the accounts billed on one day, each with its logo, name and amount. No
 * open state is kept here: the dialog is open for as long as it is rendered, and a request to
 * close merely calls `onClose`, so the parent has to stop rendering it.
 */
import { useTranslation } from 'react-i18next';
import type { AggregatedDay } from '#common/estimates.ts';
import { distinctNames } from '#common/distinctNames.ts';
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
import type { BriefAccount } from './BriefAccount.ts';

interface AggregateDayDialogProps {
  /**
   * Rows keep the order of its `accounts`, whose ids must be unique because they serve as React
   * keys and as lookup keys for the names.
   */
  day: AggregatedDay<BriefAccount>;
  currency: string;
  onClose: () => void;
}

/** Which accounts made up one day's cost. */
export function AggregateDayDialog({ day, currency, onClose }: AggregateDayDialogProps) {
  const { t } = useTranslation('bills');
  // Takes the whole day's accounts at once, since a name can only be told apart from others it is
  // compared with.
  const names = distinctNames(day.accounts);
  return (
    <Dialog open onOpenChange={open => !open && onClose()}>
      <DialogContent className="max-w-md">
        <DialogHeader>
          <DialogTitle>{`${day.timestamp} · ${t('aggregateBrief.dayDetails')}`}</DialogTitle>
          <DialogDescription>{t('aggregateBrief.dailyScope')}</DialogDescription>
        </DialogHeader>
        <DialogBody>
          <ul>
            {day.accounts.map(({ id, type, payment }) => (
              <li key={id} className="flex items-center gap-2.5 border-t border-rule py-2 first:border-0">
                <ProviderLogo type={type} size="xs" />
                <span className="min-w-0 flex-1 truncate">{names.get(id)}</span>
                <BriefMoney amount={payment.curr?.total} currency={currency} />
              </li>
            ))}
          </ul>
        </DialogBody>
      </DialogContent>
    </Dialog>
  );
}
