/*
 * Draws one entry of the folded sidebar, where there is room for an icon alone. A single item gets
 * a button with a tooltip; a larger group gets a button that opens a flyout with its items.
 * FoldedGroup owns the flyout's place, which doubles as its open state, and one close timer that
 * the button and the flyout share. The pointer opens and closes it by entering and leaving, while
 * the keyboard opens it with a key, moves through it with arrows and returns to the button. The
 * byKey flag keeps the two ways apart.
 */
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { MenuPresence } from '#page/components/menuRegistry.ts';
import { Tooltip, TooltipContent, TooltipTrigger } from '#page/components/Tooltip.tsx';
import { groupMatchesPath, itemActive, type NavGroup } from '../navigation.ts';
import type { NavProps } from './NavList.tsx';
import { railButton } from './sidebarStyles.ts';

/** Moving from the button to the flyout crosses a gap. */
const CLOSE_DELAY = 120;

type RailGroupProps = Omit<NavProps, 'groups'> & { group: NavGroup };

/** One entry of the folded sidebar. */
export function RailGroup(props: RailGroupProps) {
  return props.group.items.length === 1 ? <RailItem {...props} /> : <FoldedGroup {...props} />;
}

function RailItem({ group, path, onNavigate }: RailGroupProps) {
  const { t } = useTranslation();
  const item = group.items[0];
  const active = itemActive(path, item.path);
  // A site lies over everything that the page draws, but not over the window's own tooltips.
  const besideSite = path === '/browser';
  // On the browser page the drawn tooltip is forced shut and the native title takes its place.
  // Elsewhere no open prop is passed at all, which leaves the tooltip to manage itself.
  return (
    <Tooltip {...(besideSite && { open: false })}>
      <TooltipTrigger asChild>
        <button
          type="button"
          aria-label={t(item.labelKey)}
          title={besideSite ? t(item.labelKey) : undefined}
          aria-current={active ? 'page' : undefined}
          className={railButton(active)}
          data-path={item.path}
          onClick={() => onNavigate(item.path)}
        >
          <item.icon className="size-5" />
        </button>
      </TooltipTrigger>
      <TooltipContent side="right">{t(item.labelKey)}</TooltipContent>
    </Tooltip>
  );
}

interface FlyoutPlace {
  top: number;
  left: number;
  /** Opened with a key, so its first entry takes the focus. */
  byKey: boolean;
}

function FoldedGroup(props: RailGroupProps) {
  const { group, path } = props;
  const { t } = useTranslation();
  const button = useRef<HTMLButtonElement>(null);
  // A ref, since the timer's id has to outlast renders but should not cause one.
  const closing = useRef<ReturnType<typeof setTimeout>>(undefined);
  const [place, setPlace] = useState<FlyoutPlace | null>(null);
  // Stops a pending close from setting state after the entry is gone.
  useEffect(() => () => clearTimeout(closing.current), []);

  // Cancels a pending close before anything else, or a pointer that comes back in time would still
  // lose the flyout. The place is measured at each opening, relative to the viewport, which suits
  // the flyout's fixed position: a button with its top at 120 and its right edge at 56 puts the
  // flyout at top 120, left 62.
  const open = (byKey = false) => {
    clearTimeout(closing.current);
    const box = button.current?.getBoundingClientRect();
    if (box) setPlace({ top: box.top, left: box.right + 6, byKey });
  };
  // Clearing first leaves at most one timer running, so that a later open can cancel it.
  const closeSoon = () => {
    clearTimeout(closing.current);
    closing.current = setTimeout(() => setPlace(null), CLOSE_DELAY);
  };
  const close = () => setPlace(null);
  const Icon = group.icon ?? group.items[0].icon;
  // The flyout sits beside the button in the tree, not within it. React events bubble through
  // portals along the component tree, so as a child its key presses would also reach the button's
  // handler. Entering the flyout passes on place.byKey, because a plain open() would turn a
  // keyboard flyout into a pointer one and its closing on blur would stop working.
  return (
    <>
      <button
        ref={button}
        type="button"
        aria-label={t(group.labelKey)}
        aria-haspopup="menu"
        aria-expanded={place !== null}
        className={railButton(groupMatchesPath(group, path))}
        onPointerEnter={() => open()}
        onPointerLeave={closeSoon}
        // A click does nothing, since the pointer has opened it already; a key must.
        onKeyDown={event => {
          if (!['ArrowRight', 'Enter', ' '].includes(event.key)) return;
          // Keeps the key's default action from following, such as the click that Enter and Space
          // make or the scrolling of an arrow key.
          event.preventDefault();
          open(true);
        }}
      >
        <Icon className="size-4.5" />
      </button>
      {place && (
        <Flyout
          {...props}
          place={place}
          onEnter={() => open(place.byKey)}
          onLeave={closeSoon}
          onClose={close}
          onReturn={() => {
            close();
            button.current?.focus();
          }}
        />
      )}
    </>
  );
}

interface FlyoutProps extends RailGroupProps {
  place: FlyoutPlace;
  onEnter: () => void;
  onLeave: () => void;
  onClose: () => void;
  /** Closes it for a keyboard user, who came from the button. */
  onReturn: () => void;
}

function Flyout({ group, path, onNavigate, place, onEnter, onLeave, onClose, onReturn }: FlyoutProps) {
  const { t } = useTranslation();
  const menu = useRef<HTMLDivElement>(null);
  const { top, left, byKey } = place;
  useEffect(() => {
    // A flyout opened by the pointer leaves the focus where it was.
    if (byKey) menu.current?.querySelector('button')?.focus();
  }, [byKey]);
  // Both directions wrap around. With three items and the last one focused, ArrowDown gives (2 +
  // 1) % 3 = 0, the first; from the first, ArrowUp gives at(-1), the last. Other keys return early
  // and keep their default action.
  const move = (event: KeyboardEvent) => {
    const items = [...menu.current!.querySelectorAll('button')];
    const at = items.indexOf(document.activeElement as HTMLButtonElement);
    if (event.key === 'ArrowDown') items[(at + 1) % items.length]?.focus();
    else if (event.key === 'ArrowUp') items.at(at - 1)?.focus();
    else if (event.key === 'Escape' || event.key === 'ArrowLeft') onReturn();
    else return;
    event.preventDefault();
  };
  return createPortal(
    <div
      ref={menu}
      role="menu"
      aria-label={t(group.labelKey)}
      tabIndex={-1}
      style={{ top, left }}
      className="app-no-drag fixed z-401 min-w-46 rounded-card border border-border bg-popover p-1 shadow-float"
      onPointerEnter={onEnter}
      onPointerLeave={onLeave}
      onKeyDown={move}
      // No pointer leaves a flyout that a key has opened.
      onBlur={event => {
        // Focus moving between two entries stays inside and closes nothing. A relatedTarget of
        // null, when the focus goes to no element, counts as outside.
        if (byKey && !event.currentTarget.contains(event.relatedTarget)) onClose();
      }}
    >
      <MenuPresence />
      <div className="px-2 pt-1.5 pb-1 text-[11px] leading-4 font-medium text-muted-foreground uppercase">
        {t(group.labelKey)}
      </div>
      {group.items.map(item => {
        const active = itemActive(path, item.path);
        return (
          <button
            key={item.path}
            type="button"
            role="menuitem"
            aria-current={active ? 'page' : undefined}
            className={cn(
              'flex h-8 w-full items-center gap-2.5 rounded-control px-2 text-left hover:bg-accent',
              active ? 'bg-selected font-medium' : 'text-muted-foreground hover:text-foreground',
            )}
            data-path={item.path}
            onClick={() => {
              // The flyout closes before the navigation. A keyboard user gets the focus back on
              // the button first, as the focused entry is about to be removed.
              if (byKey) onReturn();
              else onClose();
              onNavigate(item.path);
            }}
          >
            <item.icon className="size-4.5 shrink-0" />
            {t(item.labelKey)}
          </button>
        );
      })}
    </div>,
    document.body,
  );
}
