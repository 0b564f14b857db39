import { PanelLeftClose, PanelLeftOpen, Pin } from 'lucide-react';
import { type PointerEvent, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Link, useParams } from 'react-router';
import { useOwnDomains } from '#page/api/useOwnDomains.ts';
import { type ShellCrumb, ShellBreadcrumbProvider, useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { ShellBreadcrumbHeader } from '#page/app/context/ShellBreadcrumbHeader.tsx';
import { type BillsScopeDrawer, BillsScopeDrawerContext } from '#page/components/BillsScopeDrawerContext.ts';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { PageErrorBoundary } from '#page/components/PageErrorBoundary.tsx';
import { ScopeAvatar } from '#page/components/ScopeAvatar.tsx';
import { Sheet, SheetContent, SheetHeader, SheetTitle } from '#page/components/Sheet.tsx';
import { usePinnedPanel, useRemembered } from '#page/components/usePinnedPanel.ts';
import { OrgHome } from './home/OrgHome.tsx';
import { allocationPath } from './organisations/openScope.ts';
import { OrgsSidebar } from './organisations/OrgsSidebar.tsx';
import { usePanelWidth } from './usePanelWidth.ts';

const NO_CRUMBS: ShellCrumb[] = [];

/** One organisation, with all others beside it. */
export function AllocationOrgPage() {
  const { t } = useTranslation('bills');
  const { domainId = '' } = useParams();
  useShellBreadcrumb(NO_CRUMBS);
  const { docked, canDock, pin, unpin } = usePinnedPanel('allocation.scope.pinned');
  const [folded, setFolded] = useRemembered('allocation.tree.folded');
  // Another organisation is what the drawer was opened for.
  const [openFor, setOpenFor] = useState<string>();
  if (openFor !== undefined && openFor !== domainId) setOpenFor(undefined);
  const { width, startDrag } = usePanelWidth();

  const drawer = useMemo<BillsScopeDrawer>(
    () => ({
      open: () => (docked ? setFolded(false) : setOpenFor(domainId)),
      close: () => setOpenFor(undefined),
      basePath: '/allocation',
      docked,
      canDock,
      pin: () => {
        pin();
        setOpenFor(undefined);
      },
      unpin,
    }),
    [docked, canDock, pin, unpin, setFolded, domainId],
  );
  return (
    <BillsScopeDrawerContext value={drawer}>
      <div className="flex min-h-0 flex-1">
        {docked && folded && <OrganisationRail activeDomainId={domainId} onUnfold={() => setFolded(false)} />}
        {docked && !folded && (
          <aside
            aria-label={t('allocation.switchDomain')}
            className="relative flex shrink-0 flex-col border-r border-border"
            style={{ width: `min(${width}px, 40%)` }}
          >
            <div className="flex h-10 shrink-0 items-center justify-between border-b border-border pr-2 pl-4">
              <h2 className="truncate font-semibold">{t('allocation.switchDomain')}</h2>
              <IconButton label={t('nav:collapse')} onClick={() => setFolded(true)}>
                <PanelLeftClose aria-hidden />
              </IconButton>
            </div>
            <OrgsSidebar activeDomainId={domainId} />
            <ResizeHandle onPointerDown={startDrag} />
          </aside>
        )}
        <ShellBreadcrumbProvider>
          <div className="flex min-w-0 flex-1 flex-col">
            <ShellBreadcrumbHeader />
            <PageErrorBoundary>
              {domainId ? (
                <OrgHome key={domainId} domainId={domainId} />
              ) : (
                <p className="p-6 text-muted-foreground">{t('empty.noDomains')}</p>
              )}
            </PageErrorBoundary>
          </div>
        </ShellBreadcrumbProvider>
      </div>
      <Sheet open={openFor !== undefined && !docked} onOpenChange={open => setOpenFor(open ? domainId : undefined)}>
        <SheetContent
          side="left"
          showCloseButton
          aria-describedby={undefined}
          className="max-w-none"
          style={{ width: `min(${width}px, 92%)` }}
        >
          <SheetHeader className="h-[52px] py-0 pr-12 pl-4">
            <SheetTitle>{t('allocation.switchDomain')}</SheetTitle>
            {canDock && (
              <IconButton label={t('nav:pinLeft')} onClick={drawer.pin}>
                <Pin aria-hidden />
              </IconButton>
            )}
          </SheetHeader>
          <OrgsSidebar activeDomainId={domainId} />
          <ResizeHandle onPointerDown={startDrag} />
        </SheetContent>
      </Sheet>
    </BillsScopeDrawerContext>
  );
}

/** All that is left of the folded panel: a way to each organisation. */
function OrganisationRail({ activeDomainId, onUnfold }: { activeDomainId: string; onUnfold: () => void }) {
  const { t } = useTranslation('bills');
  const { data: domains } = useOwnDomains();
  return (
    <aside
      aria-label={t('allocation.switchDomain')}
      className="flex w-[52px] shrink-0 flex-col items-center border-r border-border"
    >
      <div className="grid h-10 shrink-0 place-items-center">
        <IconButton label={t('allocation.switchDomain')} onClick={onUnfold}>
          <PanelLeftOpen aria-hidden />
        </IconButton>
      </div>
      <span aria-hidden className="mb-2 h-px w-6 shrink-0 bg-border" />
      <nav
        aria-label={t('allocation.switchDomain')}
        className="flex min-h-0 flex-col items-center gap-1 overflow-y-auto pb-3 [scrollbar-width:none]"
      >
        {domains?.map(({ id, name }) => (
          <Link
            key={id}
            to={allocationPath(id)}
            title={name}
            aria-label={name}
            aria-current={id === activeDomainId ? 'page' : undefined}
            className={cn(
              'grid size-9 shrink-0 place-items-center rounded-control transition-colors duration-150 hover:bg-accent',
              'focus-visible:-outline-offset-2 aria-[current]:bg-selected',
            )}
          >
            <ScopeAvatar name={name} size="sm" />
          </Link>
        ))}
      </nav>
    </aside>
  );
}

function ResizeHandle({ onPointerDown }: { onPointerDown: (event: PointerEvent<HTMLElement>) => void }) {
  const { t } = useTranslation('bills');
  return (
    <div
      title={t('scopeTree.resize')}
      className="group/resize absolute inset-y-0 right-0 z-1 w-1.5 cursor-col-resize touch-none"
      onPointerDown={onPointerDown}
    >
      <span
        aria-hidden
        className="absolute inset-y-0 right-0 w-0.5 bg-brand opacity-0 transition-opacity duration-150 group-hover/resize:opacity-100 group-active/resize:opacity-100"
      />
    </div>
  );
}
