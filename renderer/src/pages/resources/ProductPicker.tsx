/*
 * Shows the current product as a button that opens a searchable list of all products.
 * `ProductPicker` owns the open state, while `Products` owns the search text and works out the
 * matching groups on each render. A choice goes up through `onChange`, and the popover closes
 * after it. Counts come from the inventory summary and are only an addition: the list works
 * without them.
 */
import { Check, ChevronDown, LayoutGrid, type LucideIcon } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useInventorySummary } from '#page/api/useInventory.ts';
import { moveWithArrows, PickerRow, SearchField, takesMarked } from '#page/components/pickerParts.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#page/components/Popover.tsx';
import { INVENTORY_GROUPS, INVENTORY_PRODUCTS } from './inventoryProducts.ts';
import type { InventoryTab } from './inventoryTab.ts';

interface ProductPickerProps {
  value: InventoryTab;
  onChange: (tab: InventoryTab) => void;
}

/** Goes from one product to another, wherever there is no room for their tabs. */
export function ProductPicker({ value, onChange }: ProductPickerProps) {
  const { t } = useTranslation('resource');
  const [open, setOpen] = useState(false);
  // Nothing is found for 'all', which is a tab but no product, so the label falls back to
  // `tabAll`.
  const current = INVENTORY_PRODUCTS.find(({ key }) => key === value);
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger className="group -mx-1.5 flex min-w-0 items-center gap-1 rounded-control px-1.5 py-0.5 font-semibold text-foreground hover:bg-accent">
        <span className="truncate">{t(current?.labelKey ?? 'tabAll')}</span>
        <ChevronDown
          aria-hidden
          className="size-3.5 shrink-0 text-muted-foreground transition-transform duration-150 group-data-[state=open]:rotate-180"
        />
      </PopoverTrigger>
      <PopoverContent className="flex w-[min(260px,calc(100vw-1rem))] flex-col" onKeyDown={moveWithArrows}>
        <Products
          value={value}
          onChange={tab => {
            // The choice is passed on before closing, and choosing the current product again
            // closes the list too.
            onChange(tab);
            setOpen(false);
          }}
        />
      </PopoverContent>
    </Popover>
  );
}

function Products({ value, onChange }: ProductPickerProps) {
  const { t } = useTranslation('resource');
  const [search, setSearch] = useState('');
  // While the summary is loading or has failed the entries are shown without counts.
  const summary = useInventorySummary().data ?? [];
  // ' NET ' becomes 'net'. An empty query is contained in every text, so it lets everything
  // through.
  const query = search.trim().toLowerCase();
  // A product matches by its translated name, its key or its group's key, so 'net' can find a
  // whole group whose product names don't contain it. Groups left without products are dropped,
  // which avoids bare headings and means that `groups[0]`, if there is one, has a first product.
  const groups = INVENTORY_GROUPS.map(group => ({
    ...group,
    products: INVENTORY_PRODUCTS.filter(
      ({ key, group: groupKey, labelKey }) =>
        groupKey === group.key && [t(labelKey).toLowerCase(), key, groupKey].some(text => text.includes(query)),
    ),
  })).filter(({ products }) => products.length > 0);
  // Unlike the products, this entry is matched by its translated label alone, not by its key.
  const offersAll = t('tabAll').toLowerCase().includes(query);
  // The topmost entry on show while something is being searched for. For 'net' in English 'All
  // resources' doesn't match, so it is the first product of the first remaining group. With an
  // empty query this is an empty string, which equals no key, and nothing is marked.
  const firstMatch = query && (offersAll ? 'all' : groups[0]?.products[0]?.key);
  return (
    <>
      <div className="flex shrink-0 border-b border-rule">
        <SearchField
          {...takesMarked}
          value={search}
          placeholder={t('picker.search')}
          onChange={event => setSearch(event.target.value)}
        />
      </div>
      <div className="min-h-0 overflow-y-auto p-1">
        {offersAll && (
          <Entry
            icon={LayoutGrid}
            label={t('tabAll')}
            marked={firstMatch === 'all'}
            chosen={value === 'all'}
            onClick={() => onChange('all')}
          />
        )}
        {groups.map(({ key, labelKey, products }) => (
          <div key={key}>
            <div className="px-2 pt-2 pb-1 text-[11px] leading-4 text-muted-foreground">{t(labelKey)}</div>
            {products.map(product => (
              <Entry
                key={product.key}
                icon={product.icon}
                label={t(product.labelKey)}
                count={summary.find(({ category }) => category === product.category)?.count}
                marked={firstMatch === product.key}
                chosen={value === product.key}
                onClick={() => onChange(product.key)}
              />
            ))}
          </div>
        ))}
        {query && groups.length === 0 && (
          <div className="px-3 py-4 text-center text-muted-foreground">{t('picker.empty')}</div>
        )}
      </div>
    </>
  );
}

interface EntryProps {
  icon: LucideIcon;
  label: string;
  /**
   * Undefined hides the number, whereas 0 is shown as a count.
   */
  count?: number | undefined;
  /**
   * The first match of the search, which is separate from `chosen`, the product now open; one
   * entry can be both.
   */
  marked: boolean;
  chosen: boolean;
  onClick: () => void;
}

function Entry({ icon: Icon, label, count, marked, chosen, onClick }: EntryProps) {
  return (
    <PickerRow marked={marked} aria-current={chosen || undefined} onClick={onClick}>
      <Icon aria-hidden className="size-4 shrink-0 text-muted-foreground" />
      <span className="min-w-0 flex-1 truncate">{label}</span>
      {count !== undefined && <span className="tnum text-caption text-muted-foreground">{count}</span>}
      {chosen && <Check aria-hidden className="size-4 shrink-0 text-brand" />}
    </PickerRow>
  );
}
