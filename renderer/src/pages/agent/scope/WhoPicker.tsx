/*
 * Lets the user pick all accounts, one account or one cost centre in a popover. The pills switch
 * `mode`, which decides the list in view, while the scope itself changes only through `choose`,
 * which closes the popover and calls `onChange`. Both lists fetch their own data and hand it to
 * the generic `Choices`, which deals with loading, failure, filtering and drawing. Each scope
 * built here carries over the period and nothing else of the old scope, so an earlier id, name or
 * `from` can't linger.
 */
import { Check, ChevronDown, Target } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import { useOwnDomains } from '#page/api/useOwnDomains.ts';
import type { HomeScope } from '#page/app/context/agent/agentScope.ts';
import { ChoicePills } from '#page/components/ChoicePills.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { normalizeSearchQuery } from '#page/components/normalizeSearchQuery.ts';
import { PickerList, moveWithArrows, PickerRow, SearchField, takesMarked } from '#page/components/pickerParts.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#page/components/Popover.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';

interface WhoPickerProps {
  scope: HomeScope;
  onChange: (scope: HomeScope) => void;
  /** The accounts that the scope names. */
  who: string;
}

/** Chooses whose costs a question is about. */
export function WhoPicker({ scope, onChange, who }: WhoPickerProps) {
  const { t } = useTranslation('agent');
  const [open, setOpen] = useState(false);
  // The list being looked at, not the choice made. Somebody can open the account list and leave
  // without choosing, and the scope stays as it was.
  const [mode, setMode] = useState(scope.kind);
  const [search, setSearch] = useState('');
  // The way out for a finished choice. It closes the popover by state, without passing through
  // `onOpenChange`, so `mode` is set again from the scope at the next opening.
  const choose = (next: HomeScope) => {
    setOpen(false);
    onChange(next);
  };
  return (
    <Popover
      open={open}
      onOpenChange={next => {
        // Drops a pill that was tried but led to no choice, so the popover opens on the kind that
        // the scope really has.
        setMode(scope.kind);
        setOpen(next);
      }}
    >
      <PopoverTrigger className="flex h-7 min-w-0 items-center gap-1.5 rounded-control bg-secondary px-2.5 font-medium transition-colors duration-150 hover:bg-accent data-[state=open]:bg-accent">
        <Target aria-hidden className="size-3.5 shrink-0 text-muted-on-shell" />
        <span className="max-w-[220px] truncate" title={who}>
          {who}
        </span>
        <ChevronDown aria-hidden className="size-3.5 shrink-0 text-muted-on-shell" />
      </PopoverTrigger>
      <PopoverContent
        side="top"
        aria-label={t('scope.label')}
        className="flex w-[380px] max-w-[calc(100vw-16px)] flex-col"
        onKeyDown={moveWithArrows}
      >
        <div className="border-b border-rule p-2 [&_button]:px-2.5">
          <ChoicePills
            ariaLabel={t('scope.label')}
            value={mode}
            options={[
              { value: 'all', label: t('homeScope.allAccounts') },
              { value: 'account', label: t('homeScope.account') },
              { value: 'domain', label: t('homeScope.costCenter') },
            ]}
            onChange={next => {
              setMode(next);
              // What was typed to find an account is no use among cost centres, and would leave
              // that list filtered from the start.
              setSearch('');
              // All accounts need no second step, so this pill chooses at once. The other two only
              // bring up their list.
              if (next === 'all') choose({ kind: 'all', period: scope.period });
            }}
          />
        </div>
        {mode === 'all' ? (
          <p className="px-3 py-3 text-muted-foreground">{t('homeScope.allDesc')}</p>
        ) : (
          <>
            <div className="flex shrink-0 border-b border-rule">
              <SearchField
                {...takesMarked}
                key={mode}
                // Whoever chose between accounts and cost centres goes on to look for one.
                // oxlint-disable-next-line jsx-a11y/no-autofocus
                autoFocus
                placeholder={t('homeScope.search')}
                value={search}
                onChange={event => setSearch(event.target.value)}
              />
            </div>
            {mode === 'account' ? (
              <Accounts scope={scope} search={search} onChoose={choose} />
            ) : (
              <CostCentres scope={scope} search={search} onChoose={choose} />
            )}
          </>
        )}
      </PopoverContent>
    </Popover>
  );
}

interface ChoicesProps {
  scope: HomeScope;
  search: string;
  onChoose: (scope: HomeScope) => void;
}

/**
 * Searches name and id together: an account "Shop" with id `acc-1` is found by "shop" as well as
 * by "acc". The account's `type` becomes the scope's `provider`. The missing levels of a response
 * that hasn't come yet count as an empty list.
 */
function Accounts({ scope, search, onChoose }: ChoicesProps) {
  const accounts = useOwnAccounts();
  return (
    <Choices
      read={accounts}
      items={accounts.data?.data?.accountList ?? []}
      search={search}
      textOf={({ id, name }) => `${name} ${id}`}
      isChosen={({ id }) => scope.kind === 'account' && scope.id === id}
      onChoose={({ id, name, type }) => onChoose({ kind: 'account', id, name, provider: type, period: scope.period })}
    >
      {({ id, name, type }) => (
        <>
          <ProviderLogo type={type} size="xs" />
          <span className="min-w-0 flex-1 truncate">{name}</span>
          <span className="max-w-[140px] truncate font-mono text-caption text-muted-foreground">{id}</span>
        </>
      )}
    </Choices>
  );
}

/**
 * Searches by name alone, since the rows show no id. The kind is compared along with the id when
 * marking the current choice, because an account could have the same id as a cost centre.
 */
function CostCentres({ scope, search, onChoose }: ChoicesProps) {
  const domains = useOwnDomains();
  return (
    <Choices
      read={domains}
      items={domains.data ?? []}
      search={search}
      textOf={({ name }) => name}
      isChosen={({ id }) => scope.kind === 'domain' && scope.id === id}
      onChoose={({ id, name }) => onChoose({ kind: 'domain', id, name, period: scope.period })}
    >
      {({ name }) => <span className="min-w-0 flex-1 truncate">{name}</span>}
    </Choices>
  );
}

/**
 * What a list needs to know about its items, so that `Choices` can stay ignorant of accounts and
 * cost centres. `children` draws the inside of one row; the row itself and the check mark come
 * from `Choices`.
 */
interface ChoiceListProps<Item> {
  read: { loading: boolean; data: unknown; cause: unknown; refresh: () => unknown };
  items: readonly Item[];
  search: string;
  textOf: (item: Item) => string;
  isChosen: (item: Item) => boolean;
  onChoose: (item: Item) => void;
  children: (item: Item) => ReactNode;
}

/**
 * Goes through the states in order: loading, failed, nothing matching, list. `id` serves as the
 * row's key, so it has to be unique within the items, and `name` as its tooltip.
 */
function Choices<Item extends { id: string; name: string }>({
  read,
  items,
  search,
  textOf,
  isChosen,
  onChoose,
  children,
}: ChoiceListProps<Item>) {
  const { t } = useTranslation('agent');
  if (read.loading) return <LoadingState variant="inline" className="p-3" />;
  // An error counts only when there is no data at all. If a refresh fails while older data is
  // present, the list stays usable.
  if (!read.data && read.cause) {
    return (
      <QueryErrorState error={read.cause} onRetry={read.refresh} className="min-h-0 border-0 bg-transparent py-4" />
    );
  }
  const query = normalizeSearchQuery(search);
  // Only the item's text is lowercased here; the query has to come out of `normalizeSearchQuery`
  // in the same form. An empty query is contained in any text, so it keeps all items.
  const matching = items.filter(item => textOf(item).toLowerCase().includes(query));
  // Also reached when the list was empty to begin with, not just when the search excludes
  // everything.
  if (!matching.length) {
    return <p className="px-3 py-4 text-center text-muted-foreground">{t('homeScope.noMatch')}</p>;
  }
  return (
    <PickerList items={matching} rowHeight={32} className="max-h-56 min-h-0">
      {item => {
        // Two separate signs: `chosen` is the item in the current scope and gets the check mark,
        // while `marked` is the first match of a search. Without a query no row is marked.
        const chosen = isChosen(item);
        return (
          <PickerRow
            key={item.id}
            title={item.name}
            marked={query !== '' && item === matching[0]}
            aria-current={chosen || undefined}
            onClick={() => onChoose(item)}
          >
            {children(item)}
            {chosen && <Check aria-hidden className="size-4 shrink-0 text-brand" />}
          </PickerRow>
        );
      }}
    </PickerList>
  );
}
