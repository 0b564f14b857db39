/*
 * Lists the inventory's tabs in a row, with the overview first and the products after it. The
 * current tab comes in as `value` and a click goes out through `onChange`, so nothing is stored
 * here. In a narrow container the icons are hidden by CSS alone.
 */
import { LayoutGrid } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { PAGE_VIEW_TAB, PAGE_VIEW_TAB_ACTIVE, PAGE_VIEW_TAB_INACTIVE } from '#page/components/pageViewBar.ts';
import { INVENTORY_PRODUCTS } from './inventoryProducts.ts';
import type { InventoryTab } from './inventoryTab.ts';

/**
 * 'all' is added by hand because it isn't among the products; its label key names the namespace in
 * full.
 */
const TABS = [{ key: 'all', labelKey: 'resource:tabAll', icon: LayoutGrid } as const, ...INVENTORY_PRODUCTS];

interface ProductTabsProps {
  value: InventoryTab;
  onChange: (tab: InventoryTab) => void;
}

export function ProductTabs({ value, onChange }: ProductTabsProps) {
  const { t } = useTranslation('resource');
  return (
    // The names matter more than their icons.
    <nav aria-label={t('title')} className="flex shrink-0 gap-4 @max-[1240px]/view:[&_svg]:hidden">
      {TABS.map(({ key, labelKey, icon: Icon }) => (
        <button
          key={key}
          type="button"
          title={t(labelKey)}
          aria-current={key === value ? 'page' : undefined}
          className={cn(PAGE_VIEW_TAB, key === value ? PAGE_VIEW_TAB_ACTIVE : PAGE_VIEW_TAB_INACTIVE)}
          onClick={() => onChange(key)}
        >
          <Icon aria-hidden />
          <span className="truncate">{t(labelKey)}</span>
        </button>
      ))}
    </nav>
  );
}
