import { Funnel } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { Identity } from '#page/components/Identity.tsx';
import { cn } from '#page/components/classNames.ts';
import { normalizeSearchQuery } from '#page/components/normalizeSearchQuery.ts';
import { moveWithArrows, PickerChevron, PickerRow, SearchField, TickBox } from '#page/components/pickerParts.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#page/components/Popover.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { toggled } from '#page/components/toggled.ts';
import { providerName } from '#page/config/providers.ts';

interface AccountCheckboxesProps {
  accounts: readonly ProvAccount[];
  /** The chosen ids, in the order in which they were ticked; those of unknown accounts stay. */
  value: readonly string[];
  onChange: (ids: string[]) => void;
}

/** Cloud accounts to tick. Searching and filtering never change the choice. */
export function AccountCheckboxes({ accounts, value, onChange }: AccountCheckboxesProps) {
  const { t } = useTranslation('bills');
  const [search, setSearch] = useState('');
  const [providers, setProviders] = useState<string[]>([]);
  const query = normalizeSearchQuery(search);
  const listed = accounts.filter(
    ({ id, name, type }) =>
      (providers.length === 0 || providers.includes(type)) &&
      [name, id, type, providerName(type)].some(text => text.toLowerCase().includes(query)),
  );
  return (
    <div className="overflow-hidden rounded-control border border-border">
      <div className="flex items-center border-b border-rule pr-1.5">
        <SearchField
          value={search}
          placeholder={t('billExport.searchAccounts')}
          onChange={event => setSearch(event.target.value)}
        />
        <ProviderFilter accounts={accounts} value={providers} onChange={setProviders} />
      </div>
      {listed.length === 0 ? (
        <p className="px-3 py-6 text-center text-muted-foreground">{t('billExport.noMatch')}</p>
      ) : (
        <div className="grid max-h-56 gap-1 overflow-y-auto p-1 @min-[560px]/view:grid-cols-2">
          {listed.map(({ id, name, type }) => {
            const ticked = value.includes(id);
            return (
              <label
                key={id}
                title={`${name}\n${id}`}
                className={cn(
                  'flex min-h-11 items-center gap-2.5 rounded-control px-2 py-1 hover:bg-accent',
                  ticked && 'bg-brand/8',
                )}
              >
                <input
                  type="checkbox"
                  className="size-4 shrink-0 accent-brand"
                  checked={ticked}
                  onChange={() => onChange(toggled(value, id))}
                />
                <Identity mark={<ProviderLogo type={type} />} name={name} id={id} className="flex-1 font-normal" />
              </label>
            );
          })}
        </div>
      )}
    </div>
  );
}

interface ProviderFilterProps {
  accounts: readonly ProvAccount[];
  /** Type codes, in the order in which they were chosen; none lets all accounts pass. */
  value: readonly string[];
  onChange: (providers: string[]) => void;
}

function ProviderFilter({ accounts, value, onChange }: ProviderFilterProps) {
  const { t } = useTranslation('bills');
  const [search, setSearch] = useState('');
  const counts = [...Map.groupBy(accounts, ({ type }) => type)];
  const query = normalizeSearchQuery(search);
  const listed = counts.filter(([type]) => providerName(type).toLowerCase().includes(query));
  const [first, ...others] = value;
  const name = first === undefined ? t('billExport.provider') : providerName(first);
  return (
    <Popover>
      <PopoverTrigger
        className={cn(
          'group inline-flex h-7 shrink-0 items-center gap-1.5 rounded-control px-2 text-caption font-medium',
          'text-muted-foreground hover:bg-accent hover:text-foreground',
          first !== undefined && 'bg-brand/12 text-brand-ink hover:text-brand-ink',
        )}
      >
        <Funnel aria-hidden className="size-3.5 shrink-0" />
        <span className="max-w-40 truncate">{others.length ? `${name} +${others.length}` : name}</span>
        <PickerChevron />
      </PopoverTrigger>
      <PopoverContent align="end" className="flex w-64 flex-col" onKeyDown={moveWithArrows}>
        <div className="flex shrink-0 border-b border-rule">
          <SearchField
            value={search}
            placeholder={t('billExport.provider')}
            onChange={event => setSearch(event.target.value)}
          />
        </div>
        {listed.length === 0 && (
          <p className="px-3 py-4 text-center text-muted-foreground">{t('billExport.noMatch')}</p>
        )}
        <div className="max-h-56 min-h-0 overflow-y-auto p-1 empty:hidden">
          {listed.map(([type, { length }]) => (
            <PickerRow key={type} aria-pressed={value.includes(type)} onClick={() => onChange(toggled(value, type))}>
              <TickBox ticked={value.includes(type)} />
              <ProviderLogo type={type} size="xs" />
              <span className="min-w-0 flex-1 truncate">{providerName(type)}</span>
              <span className="tnum text-caption text-muted-foreground">{length}</span>
            </PickerRow>
          ))}
        </div>
        {first !== undefined && (
          <div className="shrink-0 border-t border-rule p-1">
            <PickerRow
              className="justify-center text-muted-foreground"
              onClick={() => {
                onChange([]);
                setSearch('');
              }}
            >
              {t('billExport.reset')}
            </PickerRow>
          </div>
        )}
      </PopoverContent>
    </Popover>
  );
}
