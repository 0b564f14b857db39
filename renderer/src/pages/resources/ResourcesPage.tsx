import { useTranslation } from 'react-i18next';
import { useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { INVENTORY_PRODUCTS } from './inventoryProducts.ts';
import { PRODUCT_VIEWS } from './productViews.ts';
import { ProductWorkspace } from './workspace/ProductWorkspace.tsx';

/** What runs in the cloud accounts. */
export function ResourcesPage() {
  const { t } = useTranslation('resource');
  useShellBreadcrumb([t('title')]);
  return (
    <div className="flex flex-col gap-3 overflow-y-auto p-3">
      {INVENTORY_PRODUCTS.map(({ key }) => (
        <ProductWorkspace key={key} {...PRODUCT_VIEWS[key]} onOpenProduct={() => {}} actions={null} footnote={null} />
      ))}
    </div>
  );
}
