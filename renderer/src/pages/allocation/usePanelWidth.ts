import { type PointerEvent, useState } from 'react';
import { zoomOf } from '#page/components/pageZoom.ts';
import { readSettings, writeSettings } from '#page/config/settingsStorage.ts';

const MIN_DRAWER = 260;
const MAX_DRAWER = 620;
const DEFAULT_DRAWER = 320;

function storedWidth(): number {
  const { allocationTreeWidth: width } = readSettings();
  return typeof width === 'number' && width >= MIN_DRAWER && width <= MAX_DRAWER ? width : DEFAULT_DRAWER;
}

/** The width of the organisations' panel, and what its handle needs to change it. */
export function usePanelWidth() {
  const [width, setWidth] = useState(storedWidth);
  const startDrag = (event: PointerEvent<HTMLElement>) => {
    if (event.button !== 0) return;
    event.preventDefault();
    const from = event.clientX;
    // In a narrow window the panel is narrower than it was made.
    const shown = event.currentTarget.parentElement!.offsetWidth;
    const zoom = zoomOf(event.currentTarget);
    const { style } = document.documentElement;
    let latest = width;
    const move = ({ clientX }: globalThis.PointerEvent) => {
      latest = Math.min(MAX_DRAWER, Math.max(MIN_DRAWER, shown + (clientX - from) / zoom));
      setWidth(latest);
    };
    const end = () => {
      window.removeEventListener('pointermove', move);
      window.removeEventListener('pointerup', end);
      window.removeEventListener('pointercancel', end);
      style.cursor = '';
      style.userSelect = '';
      writeSettings({ allocationTreeWidth: latest });
    };
    window.addEventListener('pointermove', move);
    window.addEventListener('pointerup', end);
    window.addEventListener('pointercancel', end);
    style.cursor = 'col-resize';
    style.userSelect = 'none';
  };
  return { width, startDrag };
}
