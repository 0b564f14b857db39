import { Boxes, Building2, Download, FolderSymlink } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { AccountMapping, UnitScope } from '#common/allocationMapping.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { qk } from '#page/api/queryKeys.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { Button } from '#page/components/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { Identity } from '#page/components/Identity.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { ScopeAvatar } from '#page/components/ScopeAvatar.tsx';
import { Select } from '#page/components/Select.tsx';
import { DownloadRulesetModal } from '../home/DownloadRulesetModal.tsx';
import { GroupMappingTable } from './GroupMappingTable.tsx';
import { mapsToUnit } from './mapsToUnit.ts';
import { NamedThing } from './NamedThing.tsx';

interface RulesetViewProps {
  domainId: string;
  domainName: string;
  rulesetId: string;
  rulesetName: string;
  month: string;
  /** Those of a range, in order. */
  months?: readonly string[] | undefined;
  /** The cost centre whose bill is open. */
  unit?: UnitScope | undefined;
  /** The ids of those in the open bill. */
  billedAccounts: readonly string[];
  /** Shows this account alone. */
  lockedAccountId?: string | undefined;
}

interface RulesetViewModalProps extends RulesetViewProps {
  open: boolean;
  onClose: () => void;
}

/** How a ruleset divides each account in one month, to read only. */
export function RulesetViewModal({ open, onClose, ...view }: RulesetViewModalProps) {
  // Outlives the open dialog, so that it opens again on the account that was looked at last.
  const [accountId, setAccountId] = useState<string>();
  const months = view.months?.length ? view.months : [view.month];
  return (
    <Dialog open={open} onOpenChange={next => !next && onClose()}>
      <DialogContent aria-describedby={undefined} className="max-w-[880px]">
        <RulesetView key={months.join()} {...view} months={months} accountId={accountId} setAccountId={setAccountId} />
      </DialogContent>
    </Dialog>
  );
}

interface RulesetViewContentProps extends RulesetViewProps {
  months: readonly string[];
  accountId: string | undefined;
  setAccountId: (accountId: string) => void;
}

function RulesetView({ months, accountId, setAccountId, ...view }: RulesetViewContentProps) {
  const { domainId, domainName, rulesetId, rulesetName, unit, billedAccounts, lockedAccountId } = view;
  const { t } = useTranslation('bills');
  const { rbacAccessId } = useGrant();
  const [month, setMonth] = useState(months.at(-1)!);
  const [downloading, setDownloading] = useState(false);
  const mapping = useAsyncData(
    () => BillsService.getRulesetMonthlyMapping(domainId, rulesetId, month, rbacAccessId),
    [domainId, rulesetId, month, rbacAccessId],
    {
      enabled: rulesetId !== '',
      name: qk.rulesets.mapping(),
    },
  );
  const all = mapping.data?.data?.monthlyMapping?.accountMappingList ?? [];
  const accounts = lockedAccountId
    ? all.filter(account => account.accountId === lockedAccountId)
    : all.filter(account => !unit || mapsToUnit(account, unit, billedAccounts));
  const shown = accounts.find(account => account.accountId === accountId) ?? accounts[0];

  function content() {
    if (mapping.loading) return <LoadingState label={t('loading')} />;
    if (mapping.cause && !mapping.data) return <QueryErrorState error={mapping.cause} onRetry={mapping.refresh} />;
    if (!shown) return <Note>{t('allocation.noData')}</Note>;
    return (
      <>
        {!lockedAccountId && (
          <div className="flex items-center gap-3">
            <span className="text-caption text-muted-foreground">{t('pbill.account')}</span>
            <Select
              className="h-auto min-h-12 max-w-[420px] py-1.5"
              ariaLabel={t('pbill.account')}
              value={shown.accountId}
              onChange={setAccountId}
              options={accounts.map(account => ({
                value: account.accountId,
                label: (
                  <Identity
                    mark={<ProviderLogo type={account.accountType} />}
                    name={account.accountName || account.accountId}
                    id={account.accountId}
                  />
                ),
              }))}
            />
          </div>
        )}
        <ShownMapping account={shown} />
      </>
    );
  }
  return (
    <>
      <DialogHeader className="flex items-center justify-between gap-3">
        <DialogTitle>{`${t('allocation.ruleset')} · ${month}`}</DialogTitle>
        {rulesetId && (
          <Button variant="outline" size="sm" onClick={() => setDownloading(true)}>
            <Download aria-hidden />
            {t('allocation.downloadRuleset')}
          </Button>
        )}
      </DialogHeader>
      <DialogBody className="flex flex-col gap-3">
        {months.length > 1 && (
          <div className="flex items-center gap-3">
            <span className="text-caption text-muted-foreground">{t('allocation.period')}</span>
            <Select
              className="w-36"
              ariaLabel={t('allocation.period')}
              value={month}
              onChange={setMonth}
              options={months.map(value => ({ value, label: value }))}
            />
          </div>
        )}
        <div className="grid gap-3 *:min-w-0 @min-[640px]/view:grid-cols-3">
          <InfoCard
            label={t('allocation.domainName')}
            name={domainName}
            id={domainId}
            leading={<ScopeAvatar name={domainName} />}
          />
          <InfoCard
            label={t('allocation.unitName2')}
            name={unit ? unit.name || unit.id : t('allocation.allUnits')}
            id={unit?.id ?? ''}
            leading={unit ? <Boxes aria-hidden /> : <Building2 aria-hidden />}
          />
          <InfoCard
            label={t('allocation.ruleset')}
            name={rulesetName}
            id={rulesetId}
            leading={<FolderSymlink aria-hidden />}
          />
        </div>
        {content()}
      </DialogBody>
      {downloading && (
        <DownloadRulesetModal
          domain={{ id: domainId, name: domainName }}
          ruleset={{ id: rulesetId, name: rulesetName }}
          onClose={() => setDownloading(false)}
        />
      )}
    </>
  );
}

function ShownMapping({ account }: { account: AccountMapping }) {
  const { t } = useTranslation('bills');
  if (!account.isResourceMapping) return <GroupMappingTable groups={account.groupMappingList ?? []} />;
  return (
    <Note>
      <Boxes aria-hidden className="mx-auto mb-2 size-5" />
      {t('allocation.resourceMappingView')}
    </Note>
  );
}

function Note({ children }: { children: ReactNode }) {
  return (
    <div className="rounded-card border border-dashed border-border px-4 py-8 text-center text-muted-foreground">
      {children}
    </div>
  );
}

interface InfoCardProps {
  label: string;
  name: string;
  id: string;
  leading: ReactNode;
}

function InfoCard({ label, ...thing }: InfoCardProps) {
  return (
    <section className="rounded-card border border-border px-3 py-2">
      <h3 className="mb-1 text-[11px] font-medium text-muted-foreground uppercase">{label}</h3>
      <NamedThing {...thing} />
    </section>
  );
}
