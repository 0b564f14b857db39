/*
 * Draws the two marks of a tab drag: a vertical line at a drop position and a small copy of the
 * tab beside the pointer. Both are portalled to the body with fixed positions, so the strip's
 * scrolling row can't clip them, and both let pointer events through.
 */
import type { CSSProperties } from 'react';
import { createPortal } from 'react-dom';
import { TabFavicon } from './TabFavicon.tsx';
import type { TabFace } from './tabFaces.ts';
import { TabTitle } from './TabTitle.tsx';

export function DropLine({ x, top, height }: { x: number; top: number; height: number }) {
  // The line is 2 px wide, so taking off 1 px centres it: x 200 covers 199 to 201.
  const place: CSSProperties = { left: x - 1, top, height };
  return createPortal(
    <div aria-hidden style={place} className="pointer-events-none fixed z-500 w-0.5 bg-brand" />,
    document.body,
  );
}

export function TabDragPreview({ face, x, y }: { face: TabFace; x: number; y: number }) {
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
