import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { currencyOf } from '#common/money.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import { useOwnDomains } from '#page/api/useOwnDomains.ts';
import { useSharedTargets } from '#page/api/useSharedTargets.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '#page/components/Dialog.tsx';
import { DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { PickerField } from '#page/components/PickerField.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { Select } from '#page/components/Select.tsx';
import { Tabs, TabsList, TabsTrigger } from '#page/components/Tabs.tsx';
import { useHorizontalOverflow } from '#page/components/useHorizontalOverflow.ts';
import { useCurrentMonth } from '#page/components/useToday.ts';
import { AccountBillSection } from './AccountBillSection.tsx';
import { AllAccountsSection } from './AllAccountsSection.tsx';
import { DomainBillSection } from './DomainBillSection.tsx';
import { choiceKey, downloadAccounts, downloadDomains, sharingTeams } from './downloadChoices.ts';
import { UsageSection } from './UsageSection.tsx';

const TABS = [
  { value: 'account', key: 'download.account' },
  { value: 'allAccounts', key: 'download.allAccounts' },
  { value: 'allocation', key: 'download.domain' },
  { value: 'usage', key: 'download.usage' },
] as const;
type Tab = (typeof TABS)[number]['value'];

/** What the download begins with: the bill on show. */
export interface BillDownloadDefaults {
  tab?: Tab;
  /** The account, or the organisation, under the grant of the view. */
  accountId?: string | undefined;
  domainId?: string;
  /** YYYY-MM */
  month?: string | undefined;
  currency?: string;
}

interface BillDownloadModalProps extends BillDownloadDefaults {
  open: boolean;
  onClose: () => void;
}

/** Saves bills as spreadsheets. The tab that was open last stays. */
export function BillDownloadModal({ open, onClose, tab: firstTab = 'account', ...defaults }: BillDownloadModalProps) {
  const { t } = useTranslation('bills');
  const [tab, setTab] = useState<Tab>(firstTab);
  return (
    <Dialog open={open} onOpenChange={next => !next && onClose()}>
      <DialogContent aria-describedby={undefined} className="max-w-[680px]">
        <DialogHeader>
          <DialogTitle>{t('download.title')}</DialogTitle>
        </DialogHeader>
        <DialogBody>
          <TabChoice tab={tab} onChange={setTab} />
          <Section key={tab} tab={tab} {...defaults} />
        </DialogBody>
        <DialogFooter className="justify-end">
          <Button variant="outline" onClick={onClose}>
            {t('download.close')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/** Tabs, or a select where they don't fit. */
function TabChoice({ tab, onChange }: { tab: Tab; onChange: (tab: Tab) => void }) {
  const { t, i18n } = useTranslation('bills');
  const { ref, overflowed } = useHorizontalOverflow(i18n.language);
  const options = TABS.map(({ value, key }) => ({ value, label: t(key) }));
  return (
    <>
      {overflowed && <Select ariaLabel={t('download.title')} value={tab} onChange={onChange} options={options} />}
      <Tabs value={tab} onValueChange={value => onChange(value as Tab)}>
        <div ref={ref} className={cn('overflow-hidden', overflowed && 'hidden')}>
          <TabsList aria-label={t('download.title')} className="w-full flex-nowrap">
            {options.map(({ value, label }) => (
              <TabsTrigger
                key={value}
                value={value}
                className="shrink-0 whitespace-nowrap focus-visible:-outline-offset-2"
              >
                {label}
              </TabsTrigger>
            ))}
          </TabsList>
        </div>
      </Tabs>
    </>
  );
}

function Section({ tab, accountId, domainId, month: asked, currency }: BillDownloadDefaults & { tab: Tab }) {
  const { t } = useTranslation('bills');
  const { rbacAccessId = '' } = useGrant();
  const onShow = choiceKey({ id: accountId ?? domainId ?? '', rbacAccessId });
  const current = useCurrentMonth();
  const month = asked ?? current;
  const own = useOwnAccounts();
  const domains = useOwnDomains();
  const sharedRead = useSharedTargets();
  const shared = sharedRead.data;

  const accounts = downloadAccounts(own.data?.data?.accountList, shared?.data).map(account =>
    accountId && currency && choiceKey(account) === onShow ? { ...account, currency } : account,
  );
  const account = { accounts, defaultAccount: accountId && onShow, defaultMonth: month };
  const sections: Record<Tab, () => ReactNode> = {
    account: () => <AccountBillSection {...account} />,
    allAccounts: () => (
      <AllAccountsSection
        defaultMonth={month}
        defaultCurrency={currency ?? currencyOf(accounts[0])}
        hasShared={(shared?.data?.userTargets?.sharedAccounts ?? []).length > 0}
        teams={sharingTeams(shared?.data)}
      />
    ),
    allocation: () => (
      <DomainBillSection
        domains={downloadDomains(domains.data, shared?.data)}
        defaultDomain={domainId && onShow}
        defaultMonth={month}
        defaultCurrency={currency ?? 'USD'}
      />
    ),
    usage: () => <UsageSection {...account} />,
  };
  // What others share is never taken for the user's own.
  const read = tab === 'allocation' ? domains : own;
  const isEmpty = tab !== 'allocation' && accounts.length === 0;
  if (read.loading || (isEmpty && sharedRead.loading)) return <LoadingState variant="section" label={t('loading')} />;
  if (!read.data) {
    return (
      <div className="pt-4">
        <QueryErrorState error={read.cause} onRetry={read.refresh} />
      </div>
    );
  }
  return (
    <>
      {isEmpty && shared && <p className="pt-4 text-muted-foreground">{t('download.noAccounts')}</p>}
      {!isEmpty && sections[tab]()}
      {!shared && sharedRead.cause !== null && (
        <PickerField label={t('scope.sharedWithMe')} reads={[sharedRead]} className="pt-4">
          {null}
        </PickerField>
      )}
    </>
  );
}
