/*
 * Lets the user tick several accounts, either in a panel that stays in place or in a popover
 * opened from a field of chips. The outer component owns the search text and the provider filter
 * and passes them down in one bundle, while the selection belongs to the parent: a tick, a removed
 * chip or a bulk button computes a new array of ids and hands it to onChange. The panel narrows
 * the accounts by provider and by text before it lists them, and its bulk button works on that
 * narrowed list alone.
 */
import { Funnel, X } from 'lucide-react';
import { useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { providerName } from '../config/providers.ts';
import { Badge } from './Badge.tsx';
import { cn } from './classNames.ts';
import { normalizeSearchQuery } from './normalizeSearchQuery.ts';
import {
  PickerList,
  moveWithArrows,
  PickerChevron,
  PickerRow,
  pickerPanel,
  pickerTrigger,
  SearchField,
  TickBox,
} from './pickerParts.tsx';
import { Popover, PopoverAnchor, PopoverContent, PopoverTrigger } from './Popover.tsx';
import { ProviderLogo } from './ProviderLogo.tsx';
import { toggled } from './toggled.ts';
import { Identity } from './Identity.tsx';

export interface SelectableAccount {
  id: string;
  name: string;
  /** A provider type code. */
  type: string;
}

export interface AccountMultiSelectProps {
  accounts: readonly SelectableAccount[];
  /**
   * The order decides which accounts get a chip. An id without a matching account gets no chip but
   * still counts in the totals.
   */
  selectedIds: readonly string[];
  /** In the order in which they were ticked. */
  onChange: (ids: string[]) => void;
  placeholder?: string;
  className?: string;
  /** A block that fills its container, in place of a button with a panel. */
  alwaysOpen?: boolean;
}

/**
 * Further ids are only counted: with 7 ticked, the field shows 4 chips and "+3".
 */
const MOST_CHIPS = 4;

/** Several cloud accounts. */
export function AccountMultiSelect({
  accounts,
  selectedIds,
  onChange,
  placeholder,
  className,
  alwaysOpen = false,
}: AccountMultiSelectProps) {
  const { t } = useTranslation('common');
  const field = useRef<HTMLDivElement>(null);
  // They outlive the closed panel.
  const [search, setSearch] = useState('');
  // Holds type codes. An empty list means no filter, not that nothing matches.
  const [providers, setProviders] = useState<readonly string[]>([]);
  // Both layouts spread this same bundle into the panel, so they differ only in their frame and in
  // how the list takes its height.
  const list = { accounts, selectedIds, onChange, search, setSearch, providers, setProviders };

  // This return has to stay below the hooks, as React needs the same hooks in the same order on
  // each render.
  if (alwaysOpen) {
    return (
      <div
        className={cn('flex h-full min-h-0 flex-col overflow-hidden rounded-control border border-border', className)}
      >
        <AccountPanel {...list} fill />
      </div>
    );
  }

  // flatMap drops an id whose account isn't in the list, since an empty array adds nothing. The
  // cut to four comes first, so such an id leaves a gap that no later account fills.
  const chips = selectedIds.slice(0, MOST_CHIPS).flatMap(id => accounts.find(account => account.id === id) ?? []);
  // Counts ids beyond the limit: 6 selected give 2, while 3 selected give -1, which the check for
  // more than zero keeps off the screen.
  const more = selectedIds.length - MOST_CHIPS;
  // Serves twice: as the visible text of the empty field and as the button's accessible name,
  // because that text lies beside the button and not inside it.
  const emptyText = placeholder ?? t('select.allAccounts');
  return (
    <div className={cn('min-w-0', className)}>
      <Popover>
        <PopoverAnchor asChild>
          <div ref={field} className="relative">
            <PopoverTrigger
              aria-label={
                selectedIds.length > 0
                  ? t('select.selectedCount', { n: selectedIds.length, total: accounts.length })
                  : emptyText
              }
              className={cn(pickerTrigger, 'absolute inset-0')}
            >
              <PickerChevron />
            </PopoverTrigger>
            {/* The chips lie over the button: their own buttons can't be inside it. */}
            <div className="pointer-events-none relative flex min-h-10 flex-wrap items-center gap-1.5 py-1 pr-9 pl-2 text-body">
              {selectedIds.length === 0 && <span className="px-1 text-muted-on-shell">{emptyText}</span>}
              {chips.map(account => (
                <span
                  key={account.id}
                  className="inline-flex h-8 items-center gap-1.5 rounded-control border border-border bg-card pr-1 pl-px"
                >
                  <ProviderLogo type={account.type} />
                  <span className="max-w-[120px] truncate">{account.name}</span>
                  <button
                    type="button"
                    tabIndex={-1}
                    aria-label={t('select.remove')}
                    onClick={() => onChange(selectedIds.filter(id => id !== account.id))}
                    className="pointer-events-auto inline-flex size-5 items-center justify-center rounded text-muted-foreground hover:bg-accent hover:text-foreground"
                  >
                    <X aria-hidden className="size-3" />
                  </button>
                </span>
              ))}
              {more > 0 && (
                <span className="tnum rounded-control bg-foreground/8 px-2 text-caption font-medium">{`+${more}`}</span>
              )}
            </div>
          </div>
        </PopoverAnchor>
        <PopoverContent
          className={cn(pickerPanel, 'flex min-w-80 flex-col')}
          onInteractOutside={event => {
            // A chip's remove button lies outside the panel, so pressing it would dismiss the open
            // list. Holding back the default for targets within the field lets the user remove
            // chips while the panel stays open. The Node test is there because contains takes a
            // node, while an event target may be something else.
            if (event.target instanceof Node && field.current?.contains(event.target)) event.preventDefault();
          }}
        >
          <AccountPanel {...list} />
        </PopoverContent>
      </Popover>
    </div>
  );
}

interface AccountPanelProps extends Pick<AccountMultiSelectProps, 'accounts' | 'selectedIds' | 'onChange'> {
  search: string;
  setSearch: (search: string) => void;
  providers: readonly string[];
  setProviders: (providers: readonly string[]) => void;
  /**
   * Lets the list grow into the space its container leaves. Otherwise its height is capped, as a
   * popover has no fixed height to fill.
   */
  fill?: boolean;
}

function AccountPanel({
  accounts,
  selectedIds,
  onChange,
  search,
  setSearch,
  providers,
  setProviders,
  fill = false,
}: AccountPanelProps) {
  const { t } = useTranslation('common');
  const searchField = useRef<HTMLInputElement>(null);
  // Runs once for each mount, so typing goes straight to the search when the popover opens. A
  // panel that is always in place takes the focus when it first appears.
  useEffect(() => searchField.current?.focus(), []);

  const query = normalizeSearchQuery(search);
  // An account must pass both tests: its type is among the chosen ones, or none is chosen, and the
  // query occurs in its name, type code or provider name. Only these texts are lower-cased here,
  // so the match depends on a query that is already in lower case.
  const listed = accounts.filter(
    ({ name, type }) =>
      (providers.length === 0 || providers.includes(type)) &&
      [name, type, providerName(type)].some(text => text.toLowerCase().includes(query)),
  );
  // Each visible row and the bulk check look up ids here, which spares a scan of the array for
  // each lookup.
  const selected = useMemo(() => new Set(selectedIds), [selectedIds]);
  // The length test matters because every is true for an empty array: without it, a search with no
  // hits would offer to clear instead of to select.
  const allListed = listed.length > 0 && listed.every(account => selected.has(account.id));

  const toggleListed = () => {
    const ids = new Set(listed.map(account => account.id));
    // Ids hidden by the filter keep their state both ways. With a and b selected and b and c
    // listed, the union gives a, b, c: earlier ticks keep their place, new ones follow and b isn't
    // doubled. A second click finds b and c both selected and leaves a.
    onChange(allListed ? selectedIds.filter(id => !ids.has(id)) : [...selected.union(ids)]);
  };
  const textButton = 'rounded px-1.5 py-0.5 font-medium hover:bg-accent hover:text-foreground';
  return (
    // The arrow keys are a second way through what Tab reaches as well.
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions
    <div className="flex min-h-0 flex-1 flex-col" onKeyDown={moveWithArrows}>
      <div className="flex shrink-0 items-center border-b border-rule pr-1.5">
        <SearchField
          ref={searchField}
          value={search}
          onChange={event => setSearch(event.target.value)}
          placeholder={t('select.searchAccount')}
        />
        <ProviderFilter accounts={accounts} providers={providers} setProviders={setProviders} />
      </div>
      <div className="flex shrink-0 items-center gap-1 border-b border-rule px-1.5 py-1 text-caption text-muted-foreground">
        <button type="button" className={textButton} onClick={toggleListed}>
          {allListed ? t('select.clearFiltered') : t('select.selectAll')}
        </button>
        <span className="tnum ml-auto flex items-center gap-1">
          {selectedIds.length > 0 && !allListed && (
            <button type="button" className={textButton} onClick={() => onChange([])}>
              {t('select.clearSelected')}
            </button>
          )}
          <span className="px-1.5">{t('select.selectedCount', { n: selectedIds.length, total: accounts.length })}</span>
        </span>
      </div>
      {listed.length === 0 ? (
        <div className="px-3 py-6 text-center text-muted-foreground">{t('select.noAccountMatch')}</div>
      ) : (
        <PickerList items={listed} rowHeight={44} className={cn('min-h-0', fill ? 'flex-1' : 'max-h-56')}>
          {account => {
            // The same flag drives the pressed state for assistive technology and the drawn box,
            // so the two can't disagree.
            const ticked = selected.has(account.id);
            return (
              <PickerRow
                key={account.id}
                aria-pressed={ticked}
                className="min-h-11"
                onClick={() => onChange(toggled(selectedIds, account.id))}
              >
                <TickBox ticked={ticked} />
                <Identity
                  mark={<ProviderLogo type={account.type} />}
                  name={account.name}
                  id={account.id}
                  className="flex-1 font-normal"
                />
                <Badge variant="secondary">{providerName(account.type)}</Badge>
              </PickerRow>
            );
          }}
        </PickerList>
      )}
    </div>
  );
}

function ProviderFilter({
  accounts,
  providers,
  setProviders,
}: Pick<AccountPanelProps, 'accounts' | 'providers' | 'setProviders'>) {
  const { t } = useTranslation('common');
  // The open state is held here so that the reset row can close the popover itself.
  const [open, setOpen] = useState(false);
  // Counts cover all accounts, whatever the search or filter hides. A Map keeps insertion order,
  // so the types are listed as they first occur among the accounts.
  const counts = new Map<string, number>();
  for (const { type } of accounts) counts.set(type, (counts.get(type) ?? 0) + 1);
  // Picks the name for the button by list order, not by tick order: with types a, b, c and the
  // filter c, b, it shows b and "+1". If no account has a chosen type any more, the first chosen
  // one stands in; with no filter the result is undefined and the general label appears.
  const first = [...counts.keys()].find(type => providers.includes(type)) ?? providers[0];
  const name = first === undefined ? t('select.provider') : providerName(first);
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger
        className={cn(
          'group inline-flex h-7 shrink-0 items-center gap-1.5 rounded-control px-2 text-caption font-medium',
          'text-muted-foreground hover:bg-accent hover:text-foreground',
          providers.length > 0 && 'bg-brand/12 text-brand-ink hover:text-brand-ink',
        )}
      >
        <Funnel aria-hidden className="size-3.5 shrink-0" />
        <span className="max-w-[92px] truncate">
          {providers.length > 1 ? `${name} +${providers.length - 1}` : name}
        </span>
        <PickerChevron />
      </PopoverTrigger>
      <PopoverContent align="end" className="flex w-64 flex-col" onKeyDown={moveWithArrows}>
        <div className="max-h-48 min-h-0 overflow-y-auto p-1">
          {[...counts].map(([type, count]) => (
            <PickerRow
              key={type}
              aria-pressed={providers.includes(type)}
              onClick={() => setProviders(toggled(providers, type))}
            >
              <ProviderLogo type={type} />
              <span className="min-w-0 flex-1 truncate">{providerName(type)}</span>
              <span className="tnum text-caption text-muted-foreground">{count}</span>
              <TickBox ticked={providers.includes(type)} />
            </PickerRow>
          ))}
        </div>
        {providers.length > 0 && (
          <div className="shrink-0 border-t border-rule p-1">
            <PickerRow
              className="justify-center text-muted-foreground"
              onClick={() => {
                // Ticking a type leaves the popover open for further ticks, while a reset ends the
                // choice and closes it.
                setProviders([]);
                setOpen(false);
              }}
            >
              {t('select.resetProviderFilter')}
            </PickerRow>
          </div>
        )}
      </PopoverContent>
    </Popover>
  );
}
