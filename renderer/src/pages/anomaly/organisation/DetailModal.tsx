import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Metric, UBillAccount } from '#common/billRecords.ts';
import { acctKey } from '#common/mergeBills.ts';
import { formatCurrency } from '#common/money.ts';
import { Badge } from '#page/components/Badge.tsx';
import { Dialog, DialogBody, DialogContent, DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { Select } from '#page/components/Select.tsx';
import { AccountUsage } from '#page/pages/bills/index.ts';
import { AnomalyDetailToolbox } from '../column/AnomalyDetailToolbox.tsx';
import type { ChargeType } from '../days/anomalyRange.ts';
import type { AnomalyEntry } from '../days/buildAnomalyExtData.ts';

interface DetailModalProps {
  row: AnomalyEntry | null;
  chargeType: ChargeType;
  billType: Metric;
  currency: string;
  domainId: string;
  groupId: string;
  rulesetId: string;
  onClose: () => void;
}

/** What one day of an organisation was charged for, account by account. */
export function DetailModal({ row, onClose, ...day }: DetailModalProps) {
  return (
    <Dialog open={row !== null} onOpenChange={open => !open && onClose()}>
      {row && (
        <DialogContent aria-describedby={undefined} className="max-w-[1280px]">
          <DialogHeader>
            <DialogTitle className="tnum">{row.bill.timestamp}</DialogTitle>
          </DialogHeader>
          <DialogBody className="flex flex-col gap-3">
            <DayDetail row={row} {...day} />
          </DialogBody>
        </DialogContent>
      )}
    </Dialog>
  );
}

interface DayDetailProps extends Omit<DetailModalProps, 'row' | 'onClose'> {
  row: AnomalyEntry;
}

function DayDetail({ row, chargeType, billType, currency, domainId, groupId, rulesetId }: DayDetailProps) {
  const { t } = useTranslation('bills');
  const [chosen, setChosen] = useState('');
  const amountOf = (account: UBillAccount) => account[billType].curr[chargeType];
  const accounts = (row.bill.byAccount ?? []).toSorted((one, other) => amountOf(other) - amountOf(one));
  const account = accounts.find(each => acctKey(each) === chosen) ?? accounts[0];
  return (
    <>
      <AnomalyDetailToolbox data={row} chargeType={chargeType} billType={billType} currency={currency} />
      {accounts.length > 1 && account && (
        <Select
          ariaLabel={t('pbill.account')}
          className="h-12"
          value={acctKey(account)}
          onChange={setChosen}
          options={accounts.map(each => ({
            value: acctKey(each),
            label: <AccountOption account={each} amount={formatCurrency(amountOf(each), currency)} />,
          }))}
        />
      )}
      {account && (
        <AccountUsage
          account={account}
          domainId={domainId}
          unitId={groupId}
          rulesetId={rulesetId}
          month={row.bill.timestamp}
          granularity="daily"
          currency={currency}
          chargeType={chargeType}
          phoneMinimal
        />
      )}
    </>
  );
}

function AccountOption({ account, amount }: { account: UBillAccount; amount: string }) {
  const { t } = useTranslation('bills');
  const { accountId, accountName, accountType, mountPoint } = account;
  return (
    <span className="flex w-full min-w-0 items-center gap-2.5">
      <ProviderLogo type={accountType} />
      <span className="min-w-0 flex-1 leading-[18px]">
        <span className="flex min-w-0 items-center gap-1.5">
          <span className="truncate">{accountName || accountId}</span>
          {mountPoint && (
            <Badge variant="warning">
              {mountPoint.nameOverride || mountPoint.domainNameRemote || t('allocation.mounted')}
            </Badge>
          )}
        </span>
        <span className="block truncate text-caption text-muted-foreground">{accountId}</span>
      </span>
      <span className="tnum shrink-0 font-medium">{amount}</span>
    </span>
  );
}
