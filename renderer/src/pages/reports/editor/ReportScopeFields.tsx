/*
 * Draws the pickers for what a report covers, a different set for each kind of scope. They keep no
 * state: choices come from `form`, lists and resolved values from `choices`, and what the user
 * picks goes back through `change`. If a list couldn't be read and there is no earlier data, an
 * error with a retry takes the place of its picker. With earlier data, a failed reload leaves the
 * picker usable.
 */
import { useTranslation } from 'react-i18next';
import { ownGroupBy } from '#common/billFilters.ts';
import { Field } from '#page/components/Field.tsx';
import { PathName } from '#page/components/PathName.tsx';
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
  /**
   * What the user has chosen so far. It may name something that the lists don't have.
   */
  form: ReportForm;
  /**
   * Merges the given fields into the form and leaves the others alone. A record such as `groupBys`
   * is replaced as a whole.
   */
  change: (part: Partial<ReportForm>) => void;
  /**
   * The lists with the state of their reads, and in `targets` what the form comes to when set
   * against them.
   */
  choices: ReportChoices;
  /** The open view decides what is covered. */
  isFixed: boolean;
  /** How a field is marked after a failed attempt to save. */
  mark: (field: ReportField) => { invalid: boolean; attempt: number };
}

const twoColumns = 'grid gap-x-3 gap-y-4 sm:grid-cols-[3fr_2fr]';

/** The pickers of the kind of scope that is chosen. */
export function ReportScopeFields(props: ReportScopeFieldsProps) {
  // The account comes before the check of `isFixed`, because a view of one account still leaves
  // its dimension to choose. In the other fixed views there is nothing to pick.
  const { form, isFixed } = props;
  if (form.scope === 'aBill') return <AccountFields {...props} />;
  if (isFixed) {
    // Nothing is drawn for a fixed scope, save for this one failure. Without it the user couldn't
    // see why the accounts are missing, nor read them again.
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

/**
 * In a fixed view only the dimension is left, so the two columns go as well.
 */
function AccountFields({ form, change, choices, isFixed, mark }: ReportScopeFieldsProps) {
  const { t } = useTranslation('notification');
  // The picker shows `targets.accountGroupBy`, but a choice is written to `form.accountGroupBy`.
  // The two can differ, for instance while the user hasn't chosen a dimension and the form holds
  // none.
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
  // The count and the ticks both use the resolved ids, so they agree with each other. Groupings
  // are kept by account id, apart from the ticks: if a1 has "tag::team" and is unticked, the entry
  // stays and is there when it is ticked again. An account with no entry, or an empty one, shows
  // its own grouping.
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
  // The two reads fail apart from each other. Without organisations neither picker makes sense, so
  // the error replaces both; without cost centres only the second goes, and another organisation
  // can still be chosen.
  const { targets, domainRead, domains, unitRead, units } = choices;
  if (domainRead.error && !domainRead.data) return <Unread read={domainRead} />;
  // The empty value means the whole organisation, so the cost centre is never a missing field
  // here. Choosing another organisation sets it back to empty, as a cost centre of the old one
  // wouldn't fit the new one.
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
            options={domains.map(domain => ({ value: domain.id, label: domain.name }))}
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
                  // Drops one leading slash, so "/Works/Robotics" is shown and searched as
                  // "Works/Robotics". Slashes further in stay.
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

/**
 * Picks by `rbacAccessId`, not by account id, so two accesses to the same account stay separate
 * choices. The account id is still handed over for the option's label.
 */
function SharedAccountFields({ form, change, choices, mark }: ReportScopeFieldsProps) {
  const { t } = useTranslation('notification');
  // The dimension opens up only when `targets.sharedAccount` is set. An id in the form isn't
  // enough, since the access it names may be absent from the list.
  const { targets, sharedRead, sharedAccounts, sharedGroupBys } = choices;
  if (sharedRead.error && !sharedRead.data) return <Unread read={sharedRead} />;
  return (
    <div className={twoColumns}>
      <Field label={t('report.account')} required {...mark('account')}>
        {id => (
          <SearchableSelect
            id={id}
            value={form.sharedAccountId}
            placeholder={t('report.sharedRequired')}
            onChange={sharedAccountId => change({ sharedAccountId })}
            options={sharedAccounts.map(({ rbacAccessId, accountId, accountName, accountType }) =>
              reportAccountOption({ value: rbacAccessId, id: accountId, name: accountName, type: accountType }),
            )}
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
  );
}

/**
 * Has no dimension to choose, only the access. An entry shows as "Works / Robotics" but is
 * searched as "works robotics", without the slash.
 */
function SharedUnitFields({ form, change, choices, mark }: ReportScopeFieldsProps) {
  const { t } = useTranslation('notification');
  const { sharedRead, sharedUnits } = choices;
  if (sharedRead.error && !sharedRead.data) return <Unread read={sharedRead} />;
  return (
    <Field label={t('report.unit')} required {...mark('unit')}>
      {id => (
        <SearchableSelect
          id={id}
          value={form.sharedUnitId}
          placeholder={t('report.sharedRequired')}
          onChange={sharedUnitId => change({ sharedUnitId })}
          options={sharedUnits.map(({ rbacAccessId, domainName, name }) => ({
            value: rbacAccessId,
            label: `${domainName} / ${name}`,
            searchText: `${domainName} ${name}`.toLowerCase(),
          }))}
        />
      )}
    </Field>
  );
}
