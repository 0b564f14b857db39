import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import type { FacetOption } from '#page/components/FacetedFilter.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { type TableColumnDef, tableColumns, useTableModel } from '#page/components/table/useTableModel.ts';
import { providerName } from '#page/config/providers.ts';
import { searchAccounts } from './searchAccounts.ts';

type FacetId = 'type' | 'currency' | 'location';

/** Label key of each facet. */
const FACETS = { type: 'page.filterProvider', currency: 'page.filterCurrency', location: 'page.filterRegion' } as const;

const column = tableColumns<ProvAccount>();
const FIRST_PAGE = { pagination: { pageIndex: 0, pageSize: 10 } };

/** The values of a facet, in the order in which the accounts bring them. */
function facetOptions(accounts: readonly ProvAccount[], id: FacetId): FacetOption[] {
  const groups = Map.groupBy(accounts, account => account[id] ?? '');
  groups.delete('');
  return [...groups].map(([value, { length: count }]) => {
    if (id !== 'type') return { value, label: value, text: value, count };
    const text = providerName(value);
    const label = (
      <span className="flex items-center gap-2">
        <ProviderLogo type={value} size="xs" />
        <span className="truncate">{text}</span>
      </span>
    );
    return { value, label, text, count };
  });
}

/** Search, facets and pages of the account list. */
export function useAccountTable(accounts: readonly ProvAccount[]) {
  const { t } = useTranslation('account');
  const [search, setSearch] = useState('');
  const data = useMemo(() => searchAccounts(accounts, search), [accounts, search]);

  const { facets, columns } = useMemo(() => {
    const facets = (Object.keys(FACETS) as FacetId[]).map(id => ({
      id,
      label: t(FACETS[id]),
      options: facetOptions(accounts, id),
    }));
    const columns = facets.map(({ id, label, options }): TableColumnDef<ProvAccount> => {
      const choices = options.map(({ value, text }) => ({
        value,
        label: text,
        icon: id === 'type' && <ProviderLogo type={value} size="xs" />,
      }));
      const filterOptions = id === 'type' ? choices : choices.toSorted((a, b) => (a.value < b.value ? -1 : 1));
      return column.accessor(id, { id, meta: { label, filterVariant: 'multiSelect', filterOptions } });
    });
    return { facets, columns };
  }, [accounts, t]);

  const table = useTableModel({
    data,
    columns,
    initialState: FIRST_PAGE,
    getRowId: ({ id }) => id,
  });
  return { search, setSearch, table, facets };
}
