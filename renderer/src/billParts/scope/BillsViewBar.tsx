/*
 * Draws the tabs of the current scope and moves those without room into a menu. An invisible copy
 * of all tabs and the "More" button supplies the widths, fitBillViews picks the ids that fit, and
 * the bar renders again with those. The copy has to hold the same tabs in the same order as the
 * list, since widths are matched to ids by position.
 */
import { Ellipsis } from 'lucide-react';
import { type ComponentProps, useCallback, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '#page/components/DropdownMenu.tsx';
import type { BillView } from './billViews.ts';
import { fitBillViews } from './fitBillViews.ts';
import {
  PAGE_VIEW_BAR_FRAME,
  PAGE_VIEW_TAB,
  PAGE_VIEW_TAB_ACTIVE,
  PAGE_VIEW_TAB_INACTIVE,
} from '#page/components/pageViewBar.ts';
import { useBillsViews } from './useBillsViews.ts';

/** The views of the current scope; those without room are behind "More". */
export function BillsViewBar() {
  const { t } = useTranslation('bills');
  const { tabs, activeId, undecided, onChange } = useBillsViews();
  const texts = tabs.map(({ key }) => t(key)).join('\n');
  const { bar, copy, visible } = useFittingViews(tabs, activeId, texts);
  // Before the first measurement `visible` is null, so nothing counts as hidden and no menu is
  // drawn.
  const hidden = tabs.filter(({ id }) => visible && !visible.includes(id));
  // While undecided, the tabs after the explorer are invisible but keep their room: in overview,
  // explorer, anomaly `sure` is 1 and only anomaly is concealed. Otherwise no index exceeds it.
  const sure = undecided ? tabs.findIndex(({ id }) => id === 'explorer') : tabs.length;
  return (
    <nav aria-label={t('toolbox.viewType')} className={cn(PAGE_VIEW_BAR_FRAME, 'px-3')}>
      <div ref={bar} className="relative flex min-w-0 flex-1 gap-4">
        {tabs.map((view, index) =>
          hidden.includes(view) ? null : (
            <Tab
              key={view.id}
              view={view}
              active={view.id === activeId}
              className={index > sure ? 'invisible' : undefined}
              onClick={() => onChange(view.id)}
            />
          ),
        )}
        {hidden.length > 0 && (
          <DropdownMenu>
            <DropdownMenuTrigger asChild>
              <MoreButton />
            </DropdownMenuTrigger>
            <DropdownMenuContent align="end">
              {hidden.map(({ id, key, icon: Icon }) => (
                <DropdownMenuItem key={id} onSelect={() => onChange(id)}>
                  <Icon aria-hidden className="text-muted-foreground" />
                  {t(key)}
                </DropdownMenuItem>
              ))}
            </DropdownMenuContent>
          </DropdownMenu>
        )}
        {/* Drawn out of sight, at the widths that the tabs would like to have. */}
        <div inert aria-hidden className="pointer-events-none invisible absolute h-0 overflow-hidden">
          <div ref={copy} className="flex w-max gap-4">
            {tabs.map(view => (
              <Tab key={view.id} view={view} active={view.id === activeId} />
            ))}
            <MoreButton />
          </div>
        </div>
      </div>
    </nav>
  );
}

interface TabProps {
  view: BillView;
  active: boolean;
  className?: string | undefined;
  onClick?: () => void;
}

/**
 * Used in the bar and in the copy for measuring, so a change of its style changes both alike. The
 * title gives the full name when the text is truncated.
 */
function Tab({ view, active, className, onClick }: TabProps) {
  const { t } = useTranslation('bills');
  const label = t(view.key);
  return (
    <button
      type="button"
      title={label}
      aria-current={active ? 'page' : undefined}
      className={cn(PAGE_VIEW_TAB, active ? PAGE_VIEW_TAB_ACTIVE : PAGE_VIEW_TAB_INACTIVE, className)}
      onClick={onClick}
    >
      <view.icon aria-hidden />
      <span className="truncate">{label}</span>
    </button>
  );
}

/**
 * With `asChild` the menu trigger hands its handlers and attributes to this component; they must
 * reach the button, or it wouldn't open the menu.
 */
function MoreButton(props: ComponentProps<'button'>) {
  const { t } = useTranslation('bills');
  const label = t('toolbox.viewType');
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      className={cn(PAGE_VIEW_TAB, PAGE_VIEW_TAB_INACTIVE, 'shrink-0')}
      {...props}
    >
      <Ellipsis aria-hidden />
    </button>
  );
}

/** The width that an element is laid out with, in its own pixels whatever the page's zoom. */
const widthOf = (element: Element) => Number.parseFloat(getComputedStyle(element).width) || 0;

/** `visible` is null until the bar has been measured. `texts`: whatever changes the tabs' widths. */
function useFittingViews(tabs: readonly BillView[], activeId: string, texts: string) {
  const bar = useRef<HTMLDivElement>(null);
  const copy = useRef<HTMLDivElement>(null);
  const [visible, setVisible] = useState<string[] | null>(null);

  // Measuring has the browser lay out the whole page: only other tabs are a reason for it.
  const ids = tabs.map(({ id }) => id).join();
  const measure = useCallback(() => {
    const tabIds = ids.split(',');
    // The tabs' widths in order, then that of the "More" button as the last.
    const widths = [...(copy.current?.children ?? [])].map(widthOf);
    // Three tabs need four widths; any other number means that the copy doesn't match the ids, and
    // the earlier result stays.
    if (!bar.current || widths.length !== tabIds.length + 1) return;
    const items = tabIds.map((id, index) => ({ id, width: widths[index]! }));
    // With tabs of 100, 60 and 10, gaps of 16 and a "More" of 30, a bar of 180 is short of the 202
    // for all. The first, if active, takes 100 + 30 + 16 = 146; the second would make it 222, so
    // only the first stays.
    const fitting = fitBillViews(items, activeId, widthOf(bar.current), widths.at(-1)!);
    // Returning the same array when the ids are unchanged spares a render on every resize.
    setVisible(now => (now?.join() === fitting.join() ? now : fitting));
  }, [ids, activeId]);

  // Measured again when the language, and with it the texts' widths, changes.
  useLayoutEffect(measure, [measure, texts]);
  // The bar's size tells the room there is, the copy's the room that is wanted; a change of either
  // calls for measuring.
  useLayoutEffect(() => {
    let current = true;
    const watcher = new ResizeObserver(measure);
    if (bar.current) watcher.observe(bar.current);
    if (copy.current) watcher.observe(copy.current);
    // Fonts that load late alter the texts' widths. The promise can't be cancelled, so `current`
    // keeps it from measuring after the cleanup.
    void document.fonts?.ready.then(() => current && measure());
    return () => {
      current = false;
      watcher.disconnect();
    };
  }, [measure]);
  return { bar, copy, visible };
}
