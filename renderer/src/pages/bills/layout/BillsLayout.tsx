import { PanelLeftClose, Pin } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type ShellCrumb, useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { cn } from '#page/components/classNames.ts';
import { SectionOutlet } from '#page/components/SectionOutlet.tsx';
import { Sheet, SheetContent, SheetHeader, SheetTitle } from '#page/components/Sheet.tsx';
import { type BillsScopeDrawer, BillsScopeDrawerContext } from '#page/components/BillsScopeDrawerContext.ts';
import { BillsScopeTreeContent } from './scopeTree/BillsScopeTreeContent.tsx';
import { BillsViewBar } from './BillsViewBar.tsx';
import { PAGE_VIEW_BAR_FRAME } from './pageViewBar.ts';
import { usePinnedPanel } from '#page/components/usePinnedPanel.ts';

const NO_CRUMBS: ShellCrumb[] = [];

const headerButton = cn(
  'inline-flex h-7 shrink-0 items-center justify-center gap-1.5 rounded-control px-1.5 text-caption text-muted-foreground',
  'transition-colors duration-150 hover:bg-accent hover:text-foreground [&_svg]:size-4',
);

/** The frame of the bills section: the view tabs, the scope tree, and the bill view between them. */
export function BillsLayout() {
  const { t } = useTranslation('bills');
  const { docked, canDock, pin, unpin } = usePinnedPanel('bills.scope.pinned');
  const [drawerOpen, setDrawerOpen] = useState(false);
  useShellBreadcrumb(NO_CRUMBS);

  const drawer = useMemo<BillsScopeDrawer>(
    () => ({
      open: () => setDrawerOpen(true),
      close: () => setDrawerOpen(false),
      basePath: '/bills',
      docked,
      canDock,
      pin: () => {
        pin();
        setDrawerOpen(false);
      },
      unpin,
    }),
    [docked, canDock, pin, unpin],
  );
  return (
    <BillsScopeDrawerContext value={drawer}>
      <div className="flex min-h-0 flex-1">
        {docked && (
          <aside className="flex w-[280px] shrink-0 flex-col border-r border-border">
            <div className={cn(PAGE_VIEW_BAR_FRAME, 'items-center justify-between pr-3 pl-4')}>
              <h2 className="truncate font-semibold">{t('scope.switcherTitle')}</h2>
              <button
                type="button"
                title={t('scope.collapse')}
                aria-label={t('scope.collapse')}
                className={headerButton}
                onClick={unpin}
              >
                <PanelLeftClose aria-hidden />
              </button>
            </div>
            <BillsScopeTreeContent />
          </aside>
        )}
        <div className="flex min-w-0 flex-1 flex-col">
          <BillsViewBar />
          <SectionOutlet className="p-3" />
        </div>
      </div>
      <Sheet open={drawerOpen && !docked} onOpenChange={setDrawerOpen}>
        <SheetContent side="left" showCloseButton aria-describedby={undefined} className="w-[300px]">
          <SheetHeader className="h-[52px] py-0 pr-12 pl-4">
            <SheetTitle>{t('scope.switcherTitle')}</SheetTitle>
            {canDock && (
              <button type="button" className={headerButton} onClick={drawer.pin}>
                <Pin aria-hidden />
                {t('scope.pinLeft')}
              </button>
            )}
          </SheetHeader>
          <BillsScopeTreeContent />
        </SheetContent>
      </Sheet>
    </BillsScopeDrawerContext>
  );
}
