/*
 * Lays out the tabs of one pane group, with scroll arrows when they overflow and a button for a
 * new tab. The measured width and the number of tabs give the tab widths; the panes context holds
 * the tabs and the shared drag state, and presses on tabs go back to it. Hover card, context menu,
 * drop line and drag preview are rendered from here too, but portal themselves to the body.
 * Closing a tab from its button needs a fixed order, so that the focus can be handed on.
 */
import { ChevronLeft, ChevronRight, Plus, X } from 'lucide-react';
import { type ReactNode, type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import type { PaneGroup } from '../context/paneModel.ts';
import { usePanes } from '../context/PanesContext.tsx';
import { TabButton } from './TabButton.tsx';
import { DropLine, TabDragPreview } from './TabDragPreview.tsx';
import { useTabFaces } from './tabFaces.ts';
import { TabHoverCard, useHoverCard } from './TabHoverCard.tsx';
import { MenuItem, TabMenu } from './TabMenu.tsx';
import { tabWidths } from './tabWidths.ts';
import { TRIGGER_BTN } from './triggerButton.ts';
import { useRowScroll } from './useRowScroll.ts';
import { useTabDrag } from './useTabDrag.ts';

const SCROLL_STEP = 220;

export function TabStrip({ groupId }: { groupId: string }) {
  // A group can disappear while its strip is still mounted. Looking it up here lets Strip and its
  // hooks count on having one.
  const group = usePanes().groups.find(each => each.id === groupId);
  return group ? <Strip group={group} /> : null;
}

function Strip({ group }: { group: PaneGroup }) {
  const { t } = useTranslation('nav');
  const { focusedGroupId, dragState, setActiveTab, addTab, closeTab } = usePanes();
  const strip = useRef<HTMLDivElement>(null);
  const row = useRef<HTMLDivElement>(null);
  const width = useWidth(strip);
  const widths = tabWidths(width, group.tabs.length);
  const scrolling = useRowScroll(row, group, width);
  const keepFocus = useFocusAfterClosing(row, group);
  const drag = useTabDrag(group.id);
  const hover = useHoverCard();
  const [menu, setMenu] = useState<{ tabId: string; x: number; y: number } | null>(null);
  const faces = useTabFaces(group.tabs);
  // An id that is undefined, or whose tab has gone, finds no face, and what depends on it below
  // isn't drawn.
  const faceOf = (tabId: string | undefined) => faces.find(face => face.tab.id === tabId);

  // Over a native view the card would be hidden anyway, and where tabs are dragged to it is in the way.
  const inBrowserTab = faceOf(group.activeId)?.pathname.startsWith('/browser');
  const hovered = inBrowserTab || dragState ? undefined : faceOf(hover.card?.tabId);
  // The dragged tab's id comes from the shared state, the pointer from this strip's own hook. The
  // preview needs both.
  const dragged = faceOf(drag.pointer ? dragState?.tabId : undefined);
  return (
    <div
      ref={strip}
      data-pane-group={group.id}
      data-tab-strip={group.id}
      data-focused={group.id === focusedGroupId}
      className={cn('flex h-full min-w-0 flex-1 items-end', dragState?.overGroupId === group.id && 'bg-brand/8')}
    >
      {widths.overflows && (
        <ScrollArrow label={t('scrollTabsLeft')} enabled={scrolling.left} onClick={() => scrolling.by(-SCROLL_STEP)}>
          <ChevronLeft aria-hidden className="size-4" />
        </ScrollArrow>
      )}
      <div ref={row} className="flex h-full min-w-0 items-end overflow-x-auto px-2 [scrollbar-width:none]">
        {faces.map((face, index) => {
          const { id } = face.tab;
          // The active tab has a width of its own, and no dividing line on either side. With tabs
          // A, B, C and D and C active, just B gets a line before it: A is first, C is active and
          // D follows the active one. This relies on the faces having the same order as
          // group.tabs.
          const active = id === group.activeId;
          const afterActive = group.tabs[index - 1]?.id === group.activeId;
          // In onActivate, a true result from endedDrag() stops the tab from being activated. In
          // onEnter, no card is scheduled while a drag is on.
          return (
            <TabButton
              key={id}
              face={face}
              active={active}
              width={active ? widths.active : widths.inactive}
              divided={index > 0 && !active && !afterActive}
              dragged={dragState?.tabId === id}
              onActivate={() => drag.endedDrag() || setActiveTab(group.id, id)}
              onClose={() => {
                hover.hide();
                // Has to come before closeTab: it checks where the focus is, and that can't be
                // told once the pressed button has been removed.
                keepFocus(id);
                closeTab(group.id, id);
              }}
              onPress={event => {
                // Also cancels a card still waiting for its delay, which would otherwise open in
                // the middle of a press or drag.
                hover.hide();
                drag.press(id, event);
              }}
              onMenu={(x, y) => setMenu({ tabId: id, x, y })}
              onEnter={element => !dragState && hover.showSoon(id, element)}
              onLeave={hover.hide}
            />
          );
        })}
      </div>
      {widths.overflows && (
        <ScrollArrow label={t('scrollTabsRight')} enabled={scrolling.right} onClick={() => scrolling.by(SCROLL_STEP)}>
          <ChevronRight aria-hidden className="size-4" />
        </ScrollArrow>
      )}
      <button
        type="button"
        aria-label={t('newTab')}
        title={t('newTab')}
        className={cn(TRIGGER_BTN, 'mb-[3px] ml-1')}
        onClick={() => addTab(group.id)}
      >
        <Plus aria-hidden className="size-4" />
      </button>
      {hovered && hover.card && <TabHoverCard face={hovered} left={hover.card.left} top={hover.card.top} />}
      {menu && (
        <TabMenu x={menu.x} y={menu.y} onDismiss={() => setMenu(null)}>
          <MenuItem
            onClick={() => {
              // MenuItem doesn't close the menu by itself. The id was stored when the menu opened,
              // so the tab closed is the one it was opened on, not necessarily the active one.
              setMenu(null);
              closeTab(group.id, menu.tabId);
            }}
          >
            <X aria-hidden className="size-4" />
            {t('closeTab')}
          </MenuItem>
        </TabMenu>
      )}
      {dragState?.fromGroupId === group.id && dragState.indicator && <DropLine {...dragState.indicator} />}
      {dragged && drag.pointer && <TabDragPreview face={dragged} x={drag.pointer.x} y={drag.pointer.y} />}
    </div>
  );
}

/** The closed tab takes the pressed button with it: the tab that is then shown gets the focus. */
function useFocusAfterClosing(row: RefObject<HTMLElement | null>, { tabs }: PaneGroup) {
  // A ref, since remembering the id needs no render. It holds an id from the press until the tab
  // has really left the group.
  const closing = useRef<string>(undefined);
  useEffect(() => {
    // The tabs also change otherwise in that moment, for instance when a page that has just loaded names its tab.
    if (!closing.current || tabs.some(tab => tab.id === closing.current)) return;
    // Cleared first, so that later changes to the tabs don't pull the focus back into the strip.
    closing.current = undefined;
    // Effects run after the DOM has been updated, so this finds the newly active tab. With no such
    // tab, nothing happens.
    row.current?.querySelector<HTMLElement>('[data-active="true"] button')?.focus();
  }, [row, tabs]);
  return (tabId: string) => {
    // Remembers the tab just when the focus is inside the row. Closing one while the user types
    // elsewhere leaves the focus there.
    closing.current = row.current?.contains(document.activeElement) ? tabId : undefined;
  };
}

/** The inner width of an element, 0 until it has been measured. */
function useWidth(element: RefObject<HTMLElement | null>): number {
  const [width, setWidth] = useState(0);
  // A layout effect measures before the browser paints, so the tabs aren't first seen at the
  // widths computed for 0.
  useLayoutEffect(() => {
    // The element must be rendered when the hook's owner mounts; a ref still empty here would
    // throw on the next read.
    const watched = element.current!;
    const measure = () => setWidth(watched.clientWidth);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(watched);
    // Without this, the observer would go on setting state for an element that has been removed.
    return () => observer.disconnect();
  }, [element]);
  return width;
}

interface ScrollArrowProps {
  label: string;
  enabled: boolean;
  onClick: () => void;
  children: ReactNode;
}

function ScrollArrow({ label, enabled, onClick, children }: ScrollArrowProps) {
  return (
    <button
      type="button"
      aria-label={label}
      disabled={!enabled}
      className={cn(TRIGGER_BTN, 'mb-[3px] disabled:opacity-30')}
      onClick={onClick}
    >
      {children}
    </button>
  );
}
