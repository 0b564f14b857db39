import { ChevronLeft, ChevronRight, Plus, X } from 'lucide-react';
import {
  type CSSProperties,
  type ReactNode,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { MenuPresence } from '#page/components/menuRegistry.ts';
import type { TabMeta } from '#page/config/settingsStorage.ts';
import { type PaneGroup, shownMeta, type Tab } from '../context/paneModel.ts';
import { usePanes } from '../context/PanesContext.tsx';
import { resolveRouteTitleKey } from '../navigation.ts';
import { TabFavicon } from './TabFavicon.tsx';
import { CLOSE_MIN, tabWidths, TITLE_MIN } from './tabWidths.ts';
import { TRIGGER_BTN } from './triggerButton.ts';
import { useTabDrag } from './useTabDrag.ts';

const HOVER_DELAY = 350;
const SCROLL_STEP = 220;

/** What a tab shows of itself. */
interface TabFace {
  tab: Tab;
  meta: TabMeta | null;
  pathname: string;
  routeTitle: string;
  title: string;
}

function useTabFaces(tabs: readonly Tab[]): TabFace[] {
  const { t } = useTranslation();
  return tabs.map(tab => {
    const meta = shownMeta(tab);
    const pathname = tab.path.split('?')[0]!;
    const routeTitle = t(resolveRouteTitleKey(pathname));
    return { tab, meta, pathname, routeTitle, title: meta?.title || routeTitle };
  });
}

export function TabStrip({ groupId }: { groupId: string }) {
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
  const drag = useTabDrag(group.id);
  const hover = useHoverCard();
  const [menu, setMenu] = useState<{ tabId: string; x: number; y: number } | null>(null);
  const faces = useTabFaces(group.tabs);
  const faceOf = (tabId: string | undefined) => faces.find(face => face.tab.id === tabId);

  // Over a native view the card would be hidden anyway.
  const inBrowserTab = faceOf(group.activeId)?.pathname.startsWith('/browser');
  const hovered = inBrowserTab ? undefined : faceOf(hover.card?.tabId);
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
          const active = id === group.activeId;
          const afterActive = group.tabs[index - 1]?.id === group.activeId;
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
                closeTab(group.id, id);
              }}
              onPress={event => {
                hover.hide();
                drag.press(id, event);
              }}
              onMenu={(x, y) => setMenu({ tabId: id, x, y })}
              onEnter={element => hover.showSoon(id, element)}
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
      {hovered && hover.card && <HoverCard face={hovered} left={hover.card.left} top={hover.card.top} />}
      {menu && (
        <TabMenu x={menu.x} y={menu.y} onDismiss={() => setMenu(null)}>
          <MenuItem
            onClick={() => {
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
      {dragged && drag.pointer && <DragPreview face={dragged} x={drag.pointer.x} y={drag.pointer.y} />}
    </div>
  );
}

/** The inner width of an element, 0 until it has been measured. */
function useWidth(element: RefObject<HTMLElement | null>): number {
  const [width, setWidth] = useState(0);
  useLayoutEffect(() => {
    const watched = element.current!;
    const measure = () => setWidth(watched.clientWidth);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(watched);
    return () => observer.disconnect();
  }, [element]);
  return width;
}

function useRowScroll(row: RefObject<HTMLElement | null>, group: PaneGroup, stripWidth: number) {
  const [can, setCan] = useState({ left: false, right: false });
  const count = group.tabs.length;
  useEffect(() => {
    const scrolled = row.current!;
    const measure = () => {
      const { scrollLeft, scrollWidth, clientWidth } = scrolled;
      const left = scrollLeft > 1;
      const right = scrollWidth - clientWidth - scrollLeft > 1;
      setCan(now => (now.left === left && now.right === right ? now : { left, right }));
    };
    const shown = scrolled.querySelector<HTMLElement>('[data-active="true"]');
    if (shown) {
      // By hand: scrollIntoView would also move what holds the row.
      const box = shown.getBoundingClientRect();
      const frame = scrolled.getBoundingClientRect();
      if (box.left < frame.left) scrolled.scrollBy({ left: box.left - frame.left });
      else if (box.right > frame.right) scrolled.scrollBy({ left: box.right - frame.right });
    }
    measure();
    scrolled.addEventListener('scroll', measure, { passive: true });
    return () => scrolled.removeEventListener('scroll', measure);
  }, [row, stripWidth, count, group.activeId]);
  return { ...can, by: (left: number) => row.current?.scrollBy({ left, behavior: 'smooth' }) };
}

function useHoverCard() {
  const [card, setCard] = useState<{ tabId: string; left: number; top: number } | null>(null);
  const waiting = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(waiting.current), []);
  return {
    card,
    showSoon: (tabId: string, element: HTMLElement) => {
      clearTimeout(waiting.current);
      waiting.current = setTimeout(() => {
        const box = element.getBoundingClientRect();
        setCard({ tabId, left: box.left, top: box.bottom + 6 });
      }, HOVER_DELAY);
    },
    hide: () => {
      clearTimeout(waiting.current);
      setCard(null);
    },
  };
}

interface TabButtonProps {
  face: TabFace;
  active: boolean;
  width: number;
  /** Draws a thin line before the tab. */
  divided: boolean;
  dragged: boolean;
  onActivate: () => void;
  onClose: () => void;
  onPress: (event: React.PointerEvent) => void;
  onMenu: (x: number, y: number) => void;
  onEnter: (element: HTMLElement) => void;
  onLeave: () => void;
}

function TabButton({ face, active, width, divided, dragged, ...on }: TabButtonProps) {
  const { t } = useTranslation('nav');
  const titled = width >= TITLE_MIN;
  const closable = active || width >= CLOSE_MIN;
  return (
    <div
      data-tab-id={face.tab.id}
      data-active={active}
      style={{ width }}
      className={cn(
        'app-no-drag group/tab relative flex h-[34px] shrink-0 items-center text-muted-on-shell',
        active
          ? 'rounded-t-card bg-background text-foreground before:absolute before:inset-x-0 before:bottom-0 before:h-0.5 before:bg-brand'
          : 'hover:text-foreground',
        divided && 'after:absolute after:top-2.5 after:left-0 after:h-4 after:w-px after:bg-border',
        dragged && 'opacity-40',
      )}
      onAuxClick={event => event.button === 1 && on.onClose()}
      onContextMenu={event => {
        event.preventDefault();
        on.onMenu(event.clientX, event.clientY);
      }}
      onPointerDown={on.onPress}
      onPointerEnter={event => on.onEnter(event.currentTarget)}
      onPointerLeave={on.onLeave}
    >
      <button
        type="button"
        aria-label={face.title}
        aria-pressed={active}
        className={cn(
          'flex h-full min-w-0 flex-1 items-center gap-1.5 rounded-t-card text-left -outline-offset-3',
          titled ? 'pl-2' : 'justify-center',
          !active && titled && 'pr-2',
        )}
        onClick={on.onActivate}
      >
        <TabFavicon meta={face.meta} pathname={face.pathname} active={active} />
        {titled && <TabTitle face={face} className={cn('flex-1', active && 'font-medium')} />}
      </button>
      {closable && (
        <button
          type="button"
          aria-label={t('closeTab')}
          className={cn(
            'mr-1.5 ml-1 size-5 shrink-0 place-items-center rounded opacity-70 hover:bg-accent hover:opacity-100',
            active ? 'grid' : 'hidden group-focus-within/tab:grid group-hover/tab:grid',
          )}
          onPointerDown={event => event.stopPropagation()}
          onClick={on.onClose}
        >
          <X aria-hidden className="size-3.5" />
        </button>
      )}
    </div>
  );
}

function TabTitle({ face, className }: { face: TabFace; className?: string }) {
  const subtitle = face.meta?.subtitle;
  return (
    <span className={cn('min-w-0 truncate', className)}>
      {face.title}
      {subtitle && <span className="text-[11px] font-normal text-muted-on-shell">{` · ${subtitle}`}</span>}
    </span>
  );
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

/** What a tab holds, for those that are too narrow to say it. */
function HoverCard({ face, left, top }: { face: TabFace; left: number; top: number }) {
  const { meta, routeTitle, tab } = face;
  const heading = meta?.kind || routeTitle;
  return createPortal(
    <div
      role="tooltip"
      style={{ left, top }}
      className="app-no-drag pointer-events-none fixed z-401 w-max max-w-80 min-w-40 rounded-card border border-border bg-popover px-3 py-2 shadow-float"
    >
      <div className="truncate text-caption text-muted-foreground">{heading}</div>
      {meta?.title && meta.title !== heading && (
        <div className="font-medium wrap-anywhere">
          {meta.title}
          {meta.subtitle && <span className="text-muted-foreground">{` · ${meta.subtitle}`}</span>}
        </div>
      )}
      {!meta && <div className="font-mono text-caption wrap-anywhere text-muted-foreground">{tab.path}</div>}
      {meta && meta.fields.length > 0 && (
        <dl className="mt-1.5 grid grid-cols-[auto_minmax(0,1fr)] gap-x-4 gap-y-0.5 text-caption">
          {meta.fields.map(field => (
            <div key={field.label} className="contents">
              <dt className="text-muted-foreground">{field.label}</dt>
              <dd title={field.value} className="truncate text-right">
                {field.value}
              </dd>
            </div>
          ))}
        </dl>
      )}
    </div>,
    document.body,
  );
}

interface TabMenuProps {
  x: number;
  y: number;
  onDismiss: () => void;
  children: ReactNode;
}

function TabMenu({ x, y, onDismiss, children }: TabMenuProps) {
  const menu = useRef<HTMLDivElement>(null);
  useEffect(() => menu.current?.querySelector<HTMLElement>('[role="menuitem"]')?.focus({ preventScroll: true }), []);
  useEffect(() => {
    const dismiss = (event: KeyboardEvent) => event.key === 'Escape' && onDismiss();
    window.addEventListener('keydown', dismiss);
    return () => window.removeEventListener('keydown', dismiss);
  }, [onDismiss]);
  return createPortal(
    <>
      <MenuPresence />
      {/* Catches the press that closes the menu; the keyboard has Escape. */}
      <div
        role="presentation"
        className="app-no-drag fixed inset-0 z-401"
        onClick={onDismiss}
        onContextMenu={event => {
          event.preventDefault();
          onDismiss();
        }}
      />
      <div
        ref={menu}
        role="menu"
        style={{ left: x, top: y }}
        className="app-no-drag fixed z-401 min-w-42 rounded-card border border-border bg-popover p-1 shadow-float"
      >
        {children}
      </div>
    </>,
    document.body,
  );
}

export function MenuItem({
  onClick,
  disabled = false,
  children,
}: {
  onClick: () => void;
  disabled?: boolean;
  children: ReactNode;
}) {
  return (
    <button
      type="button"
      role="menuitem"
      disabled={disabled}
      className="flex h-8 w-full items-center gap-2 rounded-control px-2 text-left outline-none hover:bg-accent focus-visible:bg-accent disabled:pointer-events-none disabled:opacity-40"
      onClick={onClick}
    >
      {children}
    </button>
  );
}

function DropLine({ x, top, height }: { x: number; top: number; height: number }) {
  const place: CSSProperties = { left: x - 1, top, height };
  return createPortal(
    <div aria-hidden style={place} className="pointer-events-none fixed z-500 w-0.5 bg-brand" />,
    document.body,
  );
}

function DragPreview({ face, x, y }: { face: TabFace; x: number; y: number }) {
  return createPortal(
    <div
      aria-hidden
      style={{ left: x + 14, top: y + 6 }}
      className="pointer-events-none fixed z-500 flex h-8 max-w-55 items-center gap-1.5 rounded-control border border-border bg-popover/95 px-2 shadow-float"
    >
      <TabFavicon meta={face.meta} pathname={face.pathname} active />
      <TabTitle face={face} />
    </div>,
    document.body,
  );
}
