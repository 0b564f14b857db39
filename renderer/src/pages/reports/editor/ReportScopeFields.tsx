import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { ownGroupBy } from '#common/billFilters.ts';
import { distinctNames } from '#common/distinctNames.ts';
import type { SharedAccountTarget, SharedUnitTarget } from '#page/api/SharingService.ts';
import { sharedPart } from '#page/billParts/scope/sharedPart.ts';
import { OwnerBadge } from '#page/billParts/download/OwnerBadge.tsx';
import { Field } from '#page/components/Field.tsx';
import { PathName } from '#page/components/PathName.tsx';
import { NoneYet } from '#page/components/NoneYet.tsx';
import { SearchableSelect } from '#page/components/SearchableSelect.tsx';
import { Select } from '#page/components/Select.tsx';
import { ScopeAvatar } from '#page/components/ScopeAvatar.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { reportAccountOption } from './AccountOptionLabel.tsx';
import { BatchAccounts } from './BatchAccounts.tsx';
import { DimensionPicker } from './DimensionPicker.tsx';
import type { ReportField, ReportForm } from './reportForm.ts';
import type { ReportChoices } from './useReportTargets.ts';

export interface ReportScopeFieldsProps {
  form: ReportForm;
  change: (part: Partial<ReportForm>) => void;
  choices: ReportChoices;
  /** The open view decides what is covered. */
  isFixed: boolean;
  /** How a field is marked after a failed attempt to save. */
  mark: (field: ReportField) => { invalid: boolean; attempt: number };
}

const twoColumns = 'grid gap-x-3 gap-y-4 sm:grid-cols-[3fr_2fr]';

/** The pickers of the kind of scope that is chosen. */
export function ReportScopeFields(props: ReportScopeFieldsProps) {
  const { form, isFixed } = props;
  if (form.scope === 'aBill') return <AccountFields {...props} />;
  if (isFixed) {
    const { accountRead } = props.choices;
    // The view names all accounts, which only their list can tell.
    return form.scope === 'pBill' && accountRead.error && !accountRead.data ? <Unread read={accountRead} /> : null;
  }
  if (form.scope === 'pBill') return <BatchFields {...props} />;
  if (form.scope === 'uBill') return <DomainFields {...props} />;
  if (form.scope === 'aBillRbac') return <SharedAccountFields {...props} />;
  return form.scope === 'uBillRbac' ? <SharedUnitFields {...props} /> : null;
}

/** Stands in the place of a picker whose choices couldn't be read. */
function Unread({ read }: { read: { error: unknown; refresh: () => unknown } }) {
  return <StatePanel variant="inline" kind="error" error={read.error} onRetry={read.refresh} />;
}

function AccountFields({ form, change, choices, isFixed, mark }: ReportScopeFieldsProps) {
  const { t } = useTranslation('notification');
  const { targets, accountRead, groupByOptions } = choices;
  if (accountRead.error && !accountRead.data) return <Unread read={accountRead} />;
  return (
    <div className={isFixed ? '' : twoColumns}>
      {!isFixed && (
        <Field label={t('report.account')} required {...mark('account')}>
          {id => (
            <SearchableSelect
              id={id}
              value={form.accountId}
              placeholder={t('report.accountRequired')}
              none={<NoneYet of="accounts" />}
              onChange={accountId => change({ accountId })}
              options={targets.accounts.map(account => reportAccountOption({ ...account, value: account.id }))}
            />
          )}
        </Field>
      )}
      <Field label={t('report.dimension')}>
        {id => (
          <DimensionPicker
            id={id}
            value={targets.accountGroupBy}
            options={groupByOptions(form.accountId)}
            disabled={form.accountId === ''}
            onChange={accountGroupBy => change({ accountGroupBy })}
          />
        )}
      </Field>
    </div>
  );
}

function BatchFields({ form, change, choices, mark }: ReportScopeFieldsProps) {
  const { t } = useTranslation('notification');
  const { targets, accountRead, groupByOptions } = choices;
  if (accountRead.error && !accountRead.data) return <Unread read={accountRead} />;
  const { accounts, accountIds } = targets;
  return (
    <Field
      label={t('report.account')}
      required
      aside={t('report.selectedCount', { n: accountIds.length, total: accounts.length })}
      {...mark('account')}
    >
      {() => (
        <BatchAccounts
          accounts={accounts}
          selectedIds={accountIds}
          onSelect={ids => change({ accountIds: ids })}
          groupByOf={account => form.groupBys[account.id] || ownGroupBy(account)}
          groupByOptions={groupByOptions}
          onGroupByChange={(id, groupBy) => change({ groupBys: { ...form.groupBys, [id]: groupBy } })}
        />
      )}
    </Field>
  );
}

function DomainFields({ form, change, choices, mark }: ReportScopeFieldsProps) {
  const { t } = useTranslation('notification');
  const { targets, domainRead, domains, unitRead, units } = choices;
  if (domainRead.error && !domainRead.data) return <Unread read={domainRead} />;
  const whole = t('report.wholeDomain');
  return (
    <>
      <Field label={t('report.domain')} required {...mark('domain')}>
        {id => (
          <Select
            id={id}
            value={targets.domainId}
            placeholder={t('report.domainRequired')}
            onChange={domainId => change({ domainId, unitId: '' })}
            options={[...distinctNames(domains)].map(([value, label]) => ({ value, label }))}
          />
        )}
      </Field>
      {unitRead.error && !unitRead.data ? (
        <Unread read={unitRead} />
      ) : (
        <Field label={t('report.unit')}>
          {id => (
            <SearchableSelect
              id={id}
              value={form.unitId}
              onChange={unitId => change({ unitId })}
              options={[
                { value: '', label: whole, searchText: whole.toLowerCase() },
                ...units.map(unit => {
                  const name = unit.name.replace(/^\//, '');
                  return {
                    value: unit.id,
                    searchText: name.toLowerCase(),
                    label: (
                      <span className="flex min-w-0 items-center gap-2">
                        <ScopeAvatar name={name} size="xs" />
                        <PathName name={name} />
                      </span>
                    ),
                  };
                }),
              ]}
            />
          )}
        </Field>
      )}
    </>
  );
}

/** One thing may be shared by several people, and with the user's teams, too: each share covers its own part. */
const granted = (label: ReactNode, { rbacAccessId, adminName, adminEmail }: SharedAccountTarget | SharedUnitTarget) => (
  <span className="flex min-w-0 items-center justify-between gap-2">
    {label}
    <OwnerBadge rbacAccessId={rbacAccessId} owner={adminName || adminEmail} />
  </span>
);

/** Whose costs a report holds depends on it: beside the account's name there is no room for it. */
const SharedPartLine = ({ part }: { part: string }) =>
  part && <span className="mt-1 block text-caption wrap-anywhere text-muted-foreground">{part}</span>;

function SharedAccountFields({ change, choices, mark }: ReportScopeFieldsProps) {
  const { t } = useTranslation('notification');
  const { targets, sharedRead, sharedAccounts, sharedGroupBys } = choices;
  if (sharedRead.error && !sharedRead.data) return <Unread read={sharedRead} />;
  return (
    <div>
      <div className={twoColumns}>
        <Field label={t('report.account')} required {...mark('account')}>
          {id => (
            <SearchableSelect
              id={id}
              value={targets.sharedAccount?.rbacAccessId}
              placeholder={t('report.sharedRequired')}
              onChange={sharedAccountId => change({ sharedAccountId })}
              options={sharedAccounts.map(account => {
                const { rbacAccessId, accountId: id, accountName: name, accountType: type } = account;
                const option = reportAccountOption({ value: rbacAccessId, id, name, type });
                const part = sharedPart(account).join(' · ');
                return {
                  ...option,
                  searchText: `${option.searchText} ${part.toLowerCase()}`,
                  label: (
                    <span className="block min-w-0">
                      {granted(option.label, account)}
                      <SharedPartLine part={part} />
                    </span>
                  ),
                  triggerLabel: granted(option.triggerLabel, account),
                };
              })}
            />
          )}
        </Field>
        <Field label={t('report.dimension')}>
          {id => (
            <DimensionPicker
              id={id}
              value={targets.sharedGroupBy}
              options={sharedGroupBys}
              disabled={!targets.sharedAccount}
              onChange={sharedGroupBy => change({ sharedGroupBy })}
            />
          )}
        </Field>
      </div>
      {targets.sharedAccount && <SharedPartLine part={sharedPart(targets.sharedAccount).join(' · ')} />}
    </div>
  );
}

function SharedUnitFields({ change, choices, mark }: ReportScopeFieldsProps) {
  const { t } = useTranslation('notification');
  const { targets, sharedRead, sharedUnits } = choices;
  if (sharedRead.error && !sharedRead.data) return <Unread read={sharedRead} />;
  return (
    <Field label={t('report.unit')} required {...mark('unit')}>
      {id => (
        <SearchableSelect
          id={id}
          value={targets.sharedUnit?.rbacAccessId}
          placeholder={t('report.sharedRequired')}
          onChange={sharedUnitId => change({ sharedUnitId })}
          options={sharedUnits.map(unit => {
            const name = unit.id ? `${unit.domainName} / ${unit.name}` : unit.domainName;
            return { value: unit.rbacAccessId, label: granted(name, unit), searchText: name.toLowerCase() };
          })}
        />
      )}
    </Field>
  );
}
