/*
 * Draws one tab at the width it is given and reports what happens to it through callbacks, without
 * keeping state. The icon is there at any width; the title needs a minimum, and so does the close
 * button unless the tab is active. The outer element takes presses, the middle button, the context
 * menu and hovering, while two inner buttons activate and close.
 */
import { X } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { TabFavicon } from './TabFavicon.tsx';
import type { TabFace } from './tabFaces.ts';
import { TabTitle } from './TabTitle.tsx';
import { CLOSE_MIN, TITLE_MIN } from './tabWidths.ts';

interface TabButtonProps {
  face: TabFace;
  active: boolean;
  width: number;
  /** Draws a thin line before the tab. */
  divided: boolean;
  dragged: boolean;
  onActivate: () => void;
  onClose: () => void;
  /**
   * Called for a press on the title too, but not for one on the close button, which stops the
   * event; otherwise closing would begin as a press on the tab.
   */
  onPress: (event: React.PointerEvent) => void;
  onMenu: (x: number, y: number) => void;
  /**
   * Gets the whole tab's element, whichever part of it the pointer entered.
   */
  onEnter: (element: HTMLElement) => void;
  onLeave: () => void;
}

export function TabButton({ face, active, width, divided, dragged, ...on }: TabButtonProps) {
  const { t } = useTranslation('nav');
  // Below TITLE_MIN the icon stands alone in the middle, and the title remains as the button's
  // label.
  const titled = width >= TITLE_MIN;
  // The active tab can be closed however narrow it is. An inactive one below CLOSE_MIN has no
  // close button at all, but the middle button still closes it.
  const closable = active || width >= CLOSE_MIN;
  return (
    <div
      role="presentation"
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
      // Where the row can be scrolled, some systems would begin to scroll it with the middle button.
      onMouseDown={event => event.button === 1 && event.preventDefault()}
      onAuxClick={event => event.button === 1 && on.onClose()}
      onContextMenu={event => {
        // Without this the platform's own menu could open as well. The coordinates passed on count
        // from the top left corner of the viewport.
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
            'mr-1.5 ml-1 grid size-5 shrink-0 place-items-center rounded opacity-70 hover:bg-accent hover:opacity-100',
            // Hidden from sight but still in the page: the keyboard must be able to reach it from the title.
            !active && 'not-group-hover/tab:not-group-has-focus-visible/tab:sr-only',
          )}
          onPointerDown={event => event.stopPropagation()}
          onClick={on.onClose}
        >
          <X aria-hidden className="size-3" />
        </button>
      )}
    </div>
  );
}
