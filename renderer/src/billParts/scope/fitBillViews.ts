/** The distance between two tabs of the bar, in pixels. */
export const VIEW_GAP = 16;

/**
 * Which views have room in the bar: all of them, or the active one and those before the first that doesn't fit
 * beside a "More" button. Widths in pixels.
 */
export function fitBillViews(
  items: readonly { id: string; width: number }[],
  activeId: string,
  available: number,
  moreWidth: number,
  gap = VIEW_GAP,
): string[] {
  const full = items.reduce((sum, { width }) => sum + width, gap * Math.max(0, items.length - 1));
  if (full <= available) return items.map(({ id }) => id);

  const active = items.find(({ id }) => id === activeId) ?? items[0];
  if (!active) return [];
  const kept = new Set([active]);
  let used = active.width + moreWidth + gap;
  for (const item of items) {
    if (item === active) continue;
    used += gap + item.width;
    if (used > available) break;
    kept.add(item);
  }
  return items.filter(item => kept.has(item)).map(({ id }) => id);
}
