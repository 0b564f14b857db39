/*
 * Lays out a section with the scope tree beside the view or in a drawer over it, and shares the
 * controls for both through a context. usePinnedPanel supplies whether the tree is docked, while
 * the drawer's own state lives here. Components inside, such as the view, can open, close, pin or
 * unpin the tree through that context without props.
 */
import { PanelLeftClose, Pin } from 'lucide-react';
import { type ReactNode, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type BillsScopeDrawer, BillsScopeDrawerContext } from '#page/components/BillsScopeDrawerContext.ts';
import { cn } from '#page/components/classNames.ts';
import { SectionOutlet } from '#page/components/SectionOutlet.tsx';
import { Sheet, SheetContent, SheetHeader, SheetTitle } from '#page/components/Sheet.tsx';
import { usePinnedPanel } from '#page/components/usePinnedPanel.ts';
import { PAGE_VIEW_BAR_FRAME } from '#page/components/pageViewBar.ts';
import { BillsScopeTreeContent } from './scopeTree/BillsScopeTreeContent.tsx';

/**
 * Shared by the drawer's pin button and the docked panel's collapse button.
 */
const headerButton = cn(
  'inline-flex h-7 shrink-0 items-center justify-center gap-1.5 rounded-control px-1.5 text-caption text-muted-foreground',
  'transition-colors duration-150 hover:bg-accent hover:text-foreground [&_svg]:size-4',
);

interface ScopeFrameProps {
  /** In front of every link of the scope tree. */
  basePath: string;
  /** Where the page's storage keeps whether the tree is docked. */
  pinnedKey: string;
  /** Above the view. */
  bar?: ReactNode;
}

/** The frame of a section whose views show one scope each: the scope tree, docked or in a drawer, and the view. */
export function ScopeFrame({ basePath, pinnedKey, bar }: ScopeFrameProps) {
  const { t } = useTranslation('bills');
  const { docked, canDock, pin, unpin } = usePinnedPanel(pinnedKey);
  // Only half of the condition: the sheet shows when this is set and the tree isn't docked, so the
  // tree is never in both places.
  const [drawerOpen, setDrawerOpen] = useState(false);

  // Memoized because it is a context value: a new object on each render would render all its
  // consumers again. React keeps `setDrawerOpen` the same, so it needn't be among the
  // dependencies.
  const drawer = useMemo<BillsScopeDrawer>(
    () => ({
      open: () => setDrawerOpen(true),
      close: () => setDrawerOpen(false),
      basePath,
      docked,
      canDock,
      // Docking alone would hide the sheet, but `drawerOpen` would stay true and the drawer would
      // reappear as soon as the tree is unpinned. Clearing it here makes unpinning leave the
      // drawer shut.
      pin: () => {
        pin();
        setDrawerOpen(false);
      },
      unpin,
    }),
    [basePath, docked, canDock, pin, unpin],
  );
  return (
    <BillsScopeDrawerContext value={drawer}>
      <div className="flex min-h-0 flex-1">
        {docked && (
          <aside
            aria-label={t('scope.switcherTitle')}
            className="flex w-[280px] shrink-0 flex-col border-r border-border"
          >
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
          {bar}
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
