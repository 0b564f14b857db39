/*
 * Lays out the resources page and decides which of its forms fits the width. The stored tab
 * chooses between the overview and one product's workspace, and the tabs, the breadcrumb's picker
 * and both views change it through the same `openTab`. On the overview the actions move between
 * the tab bar and the top of the content, while a product's workspace gets its own quiet ones.
 * Either set of actions opens the same sheet through `panel`. The state of the sync is read once
 * here and handed down to the notes.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { cn } from '#page/components/classNames.ts';
import { PAGE_VIEW_BAR_FRAME } from '#page/components/pageViewBar.ts';
import { Sheet, SheetBody, SheetContent, SheetHeader, SheetTitle } from '#page/components/Sheet.tsx';
import { useHorizontalOverflow } from '#page/components/useHorizontalOverflow.ts';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { INVENTORY_PRODUCTS } from './inventoryProducts.ts';
import { useInventoryTab } from './inventoryTab.ts';
import { InventoryOverview } from './overview/InventoryOverview.tsx';
import { PageActions, type ResourcePanel } from './PageActions.tsx';
import { ProductPicker } from './ProductPicker.tsx';
import { ProductTabs } from './ProductTabs.tsx';
import { PRODUCT_VIEWS } from './productViews.ts';
import { ResourceNotifications } from './reports/ResourceNotifications.tsx';
import { ResourceSyncSettings } from './settings/ResourceSyncSettings.tsx';
import { SyncNote } from './SyncNote.tsx';
import { useResourceSync } from './useResourceSync.ts';
import { ProductWorkspace } from './workspace/ProductWorkspace.tsx';

/** Widths in pixels: from which the tabs have room, and from which the actions beside or without them have theirs. */
const TABS_WIDTH = 1060;
/**
 * Less than without the tabs, because the actions then take only the room that the tabs leave.
 */
const ACTIONS_BESIDE_TABS = 500;
const ACTIONS_ALONE = 640;
/** What a running sync takes beside the actions. */
const NOTE_WIDTH = 170;

/** What runs in the cloud accounts: all of it at a glance, or one product. */
export function ResourcesPage() {
  const { t, i18n } = useTranslation('resource');
  const [tab, openTab] = useInventoryTab();
  // Which panel the sheet shows; null means closed, so there is no separate open flag that could
  // disagree with it.
  const [panel, setPanel] = useState<ResourcePanel | null>(null);
  const { running, lastSynced } = useResourceSync();
  const page = useOverflowMode(TABS_WIDTH);
  // Some languages' names need more.
  const tabs = useHorizontalOverflow(`${tab} ${running > 0}`);
  // Two reasons for doing without tabs: the page is below the fixed width, or the translated names
  // don't fit even above it. In the first case the bar isn't rendered at all; in the second it
  // stays mounted but hidden.
  const compact = page.compact || tabs.overflowed;
  // Beside the tabs the limit is 500, or 500 + 170 = 670 while a sync is running; without them it
  // is 640 either way. Below it the buttons lose their text.
  const bar = useOverflowMode(compact ? ACTIONS_ALONE : ACTIONS_BESIDE_TABS + (running > 0 ? NOTE_WIDTH : 0));

  const title = t('title');
  // Undefined on the overview, which then has the bare page title and the label for all resources.
  const product = INVENTORY_PRODUCTS.find(({ key }) => key === tab);
  const label = t(product?.labelKey ?? 'tabAll');
  useTabMeta({ title: product ? `${title} / ${label}` : title, kind: title, fields: [] });
  // The picker is rendered by the breadcrumb, outside this page, but works on this page's tab. It
  // stays available whether or not the tabs have room.
  useShellBreadcrumb([title, { label, node: <ProductPicker value={tab} onChange={openTab} /> }]);

  // False on a product's tab. On the overview the same element is placed either in the tab bar or
  // above the content, depending on `compact`, so `bar.ref` has one element at a time.
  const actions = tab === 'all' && (
    <div
      ref={bar.ref}
      className={cn(
        '@container/actions flex flex-1 items-center justify-end gap-1',
        running > 0 ? 'min-w-42' : 'min-w-30',
        !compact && 'pt-1.5',
      )}
    >
      {running > 0 && (
        <span
          title={t('sync.running', { count: running })}
          // Where there is no room for the text only the turning icon is left.
          className="mr-2 rounded-full bg-info/12 px-2.5 py-0.5 text-caption text-info-ink @max-[300px]/actions:[&>output]:w-3.5 @max-[300px]/actions:[&>output]:overflow-hidden"
        >
          <SyncNote running={running} />
        </span>
      )}
      <PageActions onOpen={setPanel} compact={bar.compact} />
    </div>
  );
  // The page is measured at its outermost element, which stays mounted whichever layout is chosen
  // inside it.
  return (
    <div ref={page.ref} className="flex min-h-0 flex-1 flex-col">
      {!page.compact && (
        <div key={i18n.language} ref={tabs.ref} className={cn(PAGE_VIEW_BAR_FRAME, 'gap-4 px-3', compact && 'hidden')}>
          <ProductTabs value={tab} onChange={openTab} />
          {!compact && actions}
        </div>
      )}
      {/* Every product begins at its top. */}
      <div key={tab} className="flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto p-3">
        {compact && actions && <div className="flex shrink-0">{actions}</div>}
        {tab === 'all' ? (
          <InventoryOverview onOpenProduct={openTab} />
        ) : (
          <ProductWorkspace
            {...PRODUCT_VIEWS[tab]}
            onOpenProduct={openTab}
            actions={<PageActions quiet onOpen={setPanel} />}
            footnote={(running > 0 || lastSynced) && <SyncNote running={running} lastSynced={lastSynced} />}
          />
        )}
      </div>
      <Sheet open={panel !== null} onOpenChange={open => !open && setPanel(null)}>
        <SheetContent showCloseButton aria-describedby={undefined} className="max-w-[min(440px,92vw)]">
          <SheetHeader className="pr-12">
            <SheetTitle>{t(panel === 'reports' ? 'nf.title' : 'syncSettings.title')}</SheetTitle>
          </SheetHeader>
          <SheetBody>{panel === 'reports' ? <ResourceNotifications /> : <ResourceSyncSettings />}</SheetBody>
        </SheetContent>
      </Sheet>
    </div>
  );
}
