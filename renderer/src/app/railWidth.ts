import { readSettings } from '#page/config/settingsStorage.ts';

export const DEFAULT_RAIL_WIDTH = 390;

const NARROWEST = 320;
const WIDEST = 640;
/** What the page beside a docked rail keeps. */
const PAGE_WIDTH = 480;

const clamp = (value: number, min: number, max: number) => Math.min(max, Math.max(min, value));

/** How wide the rail may be, in pixels, where it has `available` of them for itself and the page. */
export function railLimits(available: number, overlay: boolean): { min: number; max: number } {
  const room = overlay ? available : Math.max(NARROWEST, available - PAGE_WIDTH);
  const max = Math.max(0, Math.min(WIDEST, available, room));
  return { min: Math.min(NARROWEST, max), max };
}

export function fitRail(width: number, { min, max }: { min: number; max: number }): number {
  return clamp(width, min, max);
}

/** The width that the user gave it. */
export function storedRailWidth(): number {
  const stored: unknown = readSettings().agentPanelWidth;
  return typeof stored === 'number' && Number.isFinite(stored) ? clamp(stored, NARROWEST, WIDEST) : DEFAULT_RAIL_WIDTH;
}
