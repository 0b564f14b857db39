/*
 * Shows a card below a tab once the pointer has rested on it for a moment. The hook holds one
 * timer and the position of the open card; the component draws that card from a tab's face,
 * portalled to the body. The strip connects them: it looks up the face for the hook's tab id, and
 * calls hide when the tab is left, pressed or closed.
 */
import { useEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import type { TabFace } from './tabFaces.ts';

const HOVER_DELAY = 350;

export function useHoverCard() {
  const [card, setCard] = useState<{ tabId: string; left: number; top: number } | null>(null);
  const waiting = useRef<ReturnType<typeof setTimeout>>(undefined);
  // A timer still waiting at unmount would otherwise set state for a strip that is gone.
  useEffect(() => () => clearTimeout(waiting.current), []);
  return {
    card,
    showSoon: (tabId: string, element: HTMLElement) => {
      // At most one timer waits. Going from one tab to the next after 200 ms shows just the second
      // card, 350 ms after that tab was entered.
      clearTimeout(waiting.current);
      waiting.current = setTimeout(() => {
        // Measured when the delay is over, not on entering, so a tab that has moved meanwhile gets
        // its card in the right place.
        const box = element.getBoundingClientRect();
        setCard({ tabId, left: box.left, top: box.bottom + 6 });
      }, HOVER_DELAY);
    },
    hide: () => {
      // Stops a card that is still to come; the next line removes one already shown.
      clearTimeout(waiting.current);
      setCard(null);
    },
  };
}

/** What a tab holds, for those that are too narrow to say it. */
export function TabHoverCard({ face, left, top }: { face: TabFace; left: number; top: number }) {
  const { meta, routeTitle, tab } = face;
  // An empty kind also falls back to the route's title. The meta's title is left out below when it
  // would repeat this heading.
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
