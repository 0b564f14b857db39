import { Minus } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { cn } from '#page/components/classNames.ts';
import { normalizeSearchQuery } from '#page/components/normalizeSearchQuery.ts';
import { PickerList, SearchField, TickBox } from '#page/components/pickerParts.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { toggled } from '#page/components/toggled.ts';
import { accountSearchText } from './AccountOptionLabel.tsx';
import { DimensionPicker } from './DimensionPicker.tsx';

interface BatchAccountsProps {
  accounts: readonly ProvAccount[];
  selectedIds: readonly string[];
  onSelect: (ids: string[]) => void;
  /** The grouping of an account, whether chosen or its own. */
  groupByOf: (account: ProvAccount) => string;
  groupByOptions: (accountId: string) => readonly string[];
  onGroupByChange: (accountId: string, groupBy: string) => void;
}

/** Several accounts, each with a grouping of its own. */
export function BatchAccounts({
  accounts,
  selectedIds,
  onSelect,
  groupByOf,
  groupByOptions,
  onGroupByChange,
}: BatchAccountsProps) {
  const { t } = useTranslation('notification');
  const [search, setSearch] = useState('');
  const query = normalizeSearchQuery(search);
  const listed = accounts.filter(account => accountSearchText(account).includes(query));
  const selected = new Set(selectedIds);
  const count = accounts.filter(({ id }) => selected.has(id)).length;
  const all = accounts.length > 0 && count === accounts.length;
  return (
    <div className="overflow-hidden rounded-control border border-border">
      <div className="flex items-center border-b border-rule pl-3">
        <button
          type="button"
          aria-pressed={all || (count > 0 && 'mixed')}
          onClick={() => onSelect(all ? [] : accounts.map(({ id }) => id))}
          className="flex h-9 shrink-0 items-center gap-2.5 rounded"
        >
          {count > 0 && !all ? (
            <span className="flex size-4 items-center justify-center rounded-[4px] bg-brand text-brand-foreground">
              <Minus aria-hidden className="size-3" />
            </span>
          ) : (
            <TickBox ticked={all} />
          )}
          {t('report.selectAll')}
        </button>
        <SearchField
          value={search}
          placeholder={t('searchPlaceholder')}
          onChange={event => setSearch(event.target.value)}
        />
      </div>
      {listed.length === 0 && (
        <p className="px-3 py-4 text-center text-muted-foreground">{t('common:select.noAccountMatch')}</p>
      )}
      <PickerList items={listed} rowHeight={44} className="max-h-60">
        {account => {
          const ticked = selected.has(account.id);
          return (
            <div
              key={account.id}
              className="flex min-h-11 items-center gap-3 rounded-control pr-1 pl-2 hover:bg-accent"
            >
              <button
                type="button"
                aria-pressed={ticked}
                aria-label={account.name}
                onClick={() => onSelect(toggled(selectedIds, account.id))}
                className={cn(
                  'flex min-w-0 flex-1 items-center gap-2.5 rounded text-left transition-opacity duration-150',
                  !ticked && 'opacity-60',
                )}
              >
                <TickBox ticked={ticked} />
                <ProviderLogo type={account.type} />
                <span className="min-w-0">
                  <span className="block truncate leading-[18px]">{account.name}</span>
                  <span className="block truncate font-mono text-[11px] leading-4 text-muted-on-shell">
                    {account.id}
                  </span>
                </span>
              </button>
              {ticked ? (
                <DimensionPicker
                  className="w-40 shrink-0"
                  value={groupByOf(account)}
                  options={groupByOptions(account.id)}
                  onChange={groupBy => onGroupByChange(account.id, groupBy)}
                />
              ) : (
                <span className="shrink-0 px-3 text-caption text-muted-foreground">{t('report.notSelected')}</span>
              )}
            </div>
          );
        }}
      </PickerList>
    </div>
  );
}
