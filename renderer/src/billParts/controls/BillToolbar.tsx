import { type ReactNode, useCallback, useLayoutEffect, useRef, useState } from 'react';
import { cn } from '#page/components/classNames.ts';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { BillMetricSwitch, type MetricChoice } from './BillMetricSwitch.tsx';

interface BillToolbarProps {
  scope: (compact: boolean) => ReactNode;
  period: (compact: boolean) => ReactNode;
  controls?: ReactNode;
  /** A narrow toolbar has no room for it: `actions` must offer it then. */
  metric?: MetricChoice | undefined;
  actions: (narrow: boolean, compact: boolean) => ReactNode;
  /** A row of its own below the others. */
  chips?: ReactNode;
}

const GAP = 8;
/** The card's padding and lines. */
const FRAME = 26;
/** A line between two parts, with its margins and gap. */
const DIVIDER = 17;

type Rows = 'two' | 'one' | 'one with dividers';

/** The card above a bill view. Its parts take one row where they fit, else two. */
export function BillToolbar({ scope, period, controls, metric, actions, chips }: BillToolbarProps) {
  const { ref: compactRef, compact: below900 } = useOverflowMode(900);
  const { ref: narrowRef, compact: narrow } = useOverflowMode(540);
  const compact = below900 || narrow;
  const card = useRef<HTMLDivElement>(null);
  const cardRef = useCallback(
    (element: HTMLDivElement | null) => {
      card.current = element;
      const stops = [compactRef(element), narrowRef(element)];
      return () => stops.forEach(stop => stop?.());
    },
    [compactRef, narrowRef],
  );
  // The scope's name is cut to whatever room is left, so its own width says nothing.
  const rows = useRows(card, compact ? 190 : 240);
  const oneRow = rows !== 'two' && !narrow;
  const divider = oneRow && rows === 'one with dividers' && <span className="mx-1 h-5 w-px shrink-0 bg-border" />;

  const second = cn(!oneRow && 'mt-2');
  return (
    <div ref={cardRef} className="rounded-card border border-border bg-card px-3 py-[6px]">
      <div className={cn('flex items-center gap-x-2', !oneRow && 'flex-wrap')}>
        <div className={cn('min-w-0 flex-1 basis-0', !narrow && (compact ? 'max-w-[190px]' : 'max-w-60'))}>
          {scope(compact)}
        </div>
        <div data-toolbar-part="" className={cn('shrink-0', narrow && 'order-3 mt-2')}>
          {period(compact)}
        </div>
        {controls && divider}
        {controls && (
          <div data-toolbar-part="" className={cn('max-w-full', oneRow ? 'shrink-0' : 'order-3', second)}>
            {controls}
          </div>
        )}
        {metric && !narrow && (
          <div data-toolbar-part="" className={cn('ml-auto shrink-0', !oneRow && 'order-3', second)}>
            <BillMetricSwitch {...metric} />
          </div>
        )}
        {metric && divider}
        <div
          data-toolbar-part=""
          className={cn('flex shrink-0 items-center gap-2', !(oneRow && metric) && 'ml-auto', !oneRow && 'order-1')}
        >
          {actions(narrow, compact)}
        </div>
        {/* Ends the first row. */}
        {!oneRow && <div aria-hidden className="order-2 h-0 basis-full" />}
      </div>
      {chips}
    </div>
  );
}

/** How the toolbar's parts fit beside a scope of a given width, in pixels. */
function useRows(card: { readonly current: HTMLElement | null }, scopeWidth: number): Rows {
  const [rows, setRows] = useState<Rows>('two');
  // After every drawing, since any of the parts may have come, gone or changed its text.
  useLayoutEffect(() => {
    const box = card.current;
    if (!box) return undefined;
    const parts = [...box.querySelectorAll<HTMLElement>('[data-toolbar-part]')];
    let current = true;
    const measure = () => {
      if (!current) return;
      const needed = parts.reduce((sum, part) => sum + part.offsetWidth + GAP, scopeWidth + FRAME);
      const room = box.clientWidth - needed;
      setRows(room < 0 ? 'two' : room < 2 * DIVIDER ? 'one' : 'one with dividers');
    };
    measure();
    const watcher = new ResizeObserver(measure);
    for (const element of [box, ...parts]) watcher.observe(element);
    void document.fonts?.ready.then(measure);
    return () => {
      current = false;
      watcher.disconnect();
    };
  });
  return rows;
}
