/*
 * Draws a dashboard's panels as cards on a grid and reports where they end up. The grid is given
 * each panel's stored place; what it reports back passes through movedPanels, which drops reports
 * that change nothing. Moves by pointer go to onLayoutChange, while changes the grid makes by
 * itself go to onSettle. Arrow keys take a way of their own, through steppedPanels, and end at
 * onLayoutChange too. No place is kept here: the owner of the panels has to pass the new ones back
 * in.
 */
import { type KeyboardEvent, use, useMemo } from 'react';
import { createScaledStrategy } from 'react-grid-layout/core';
import { GridLayout, type Layout, useContainerWidth } from 'react-grid-layout';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import { PageZoomContext } from '#page/components/pageZoom.ts';
import type { PanelRange } from '../data/PanelChartModel.ts';
import { type DashboardPanel, GRID_COLS, MIN_PANEL_H, MIN_PANEL_W } from '../DashboardPanel.ts';
import { DRAG_HANDLE, PanelCard } from './PanelCard.tsx';
import { movedPanels } from './movedPanels.ts';
import { steppedPanels } from './steppedPanels.ts';
import './panelGrid.css';

interface PanelGridProps extends PanelRange {
  panels: DashboardPanel[];
  editing?: boolean;
  /** The user has moved or resized a panel. */
  onLayoutChange: (panels: DashboardPanel[]) => void;
  /** The grid has closed gaps by itself. */
  onSettle: (panels: DashboardPanel[]) => void;
  /** These two stay the same functions, or else all charts are drawn anew. */
  onEditPanel: (panel: DashboardPanel) => void;
  onRemovePanel: (id: number) => void;
}

/** All charts are drawn anew for another width: once the window's has come to rest. */
const RESIZE_REST_MS = 150;
/**
 * Kept outside the component, so that the grid gets the same object at each render.
 */
const GRID = { cols: GRID_COLS, rowHeight: 30 };

export function PanelGrid({
  panels,
  editing = false,
  onLayoutChange,
  onSettle,
  onEditPanel,
  onRemovePanel,
  ...range
}: PanelGridProps) {
  // The grid is drawn only once the width has been measured, so it never starts at a guessed one.
  const { width, containerRef, mounted } = useContainerWidth({
    measureBeforeMount: true,
    debounceTimeout: RESIZE_REST_MS,
  });
  const zoom = use(PageZoomContext);
  const accounts = useOwnAccounts().data?.data?.accountList;
  // Empty until the accounts have loaded; a card whose account isn't in it gets no provider type.
  const providers = useMemo(() => new Map(accounts?.map(({ id, type }) => [id, type])), [accounts]);
  // The grid knows its items by string ids, and movedPanels matches them by String(panel.id)
  // again.
  const layout = useMemo(
    () => panels.map(({ id, gridPos }) => ({ i: String(id), ...gridPos, minW: MIN_PANEL_W, minH: MIN_PANEL_H })),
    [panels],
  );
  const reportTo = (hear: (panels: DashboardPanel[]) => void) => (reported: Layout) => {
    // A layout that matches the panels gives null and isn't passed on, so the grid's answer to the
    // panels it was just given causes no further change.
    const moved = movedPanels(panels, reported);
    if (moved) hear(moved);
  };
  // Heard here, since a function of each render would have all charts drawn anew.
  const arrange = (event: KeyboardEvent) => {
    const grip = (event.target as Element).closest<HTMLElement>('[data-grip]');
    // Shift is let through since it means resizing; with the other modifier keys an arrow is left
    // to the browser.
    if (!grip || !event.key.startsWith('Arrow') || event.ctrlKey || event.altKey || event.metaKey) return;
    // Otherwise the arrow key would scroll the page as well.
    event.preventDefault();
    const stepped = steppedPanels(panels, Number(grip.dataset['grip']), event.key, event.shiftKey);
    if (stepped) onLayoutChange(stepped);
  };
  return (
    <div ref={containerRef} role="presentation" className="shrink-0 overflow-x-clip" onKeyDown={arrange}>
      {mounted && (
        <GridLayout
          width={width}
          layout={layout}
          gridConfig={GRID}
          dragConfig={{ enabled: editing, handle: `.${DRAG_HANDLE}`, cancel: 'button:not([data-grip])' }}
          resizeConfig={{ enabled: editing }}
          {...(zoom !== 1 && { positionStrategy: createScaledStrategy(zoom) })}
          onDragStop={reportTo(onLayoutChange)}
          onResizeStop={reportTo(onLayoutChange)}
          onLayoutChange={reportTo(onSettle)}
        >
          {panels.map(panel => (
            <div key={panel.id}>
              <PanelCard
                panel={panel}
                providerType={providers.get(panel.dataSource.accountId)}
                editing={editing}
                onEdit={onEditPanel}
                onRemove={onRemovePanel}
                {...range}
              />
            </div>
          ))}
        </GridLayout>
      )}
    </div>
  );
}
