/**
 * Moves a zoom level one step along a fixed ascending list and stays at the end once it gets
 * there.
 */
export const ZOOM_STEPS: readonly number[] = [0.5, 0.67, 0.75, 0.8, 0.9, 1, 1.1, 1.25, 1.5, 1.75, 2, 2.5];

export function nextZoom(current: number, direction: 1 | -1): number {
  const distance = (step: number) => Math.abs(step - current);
  // A level between steps snaps first: 0.7 counts as 0.67, so up gives 0.75 and down 0.5.
  const nearest = ZOOM_STEPS.reduce((best, step) => (distance(step) < distance(best) ? step : best));
  const index = ZOOM_STEPS.indexOf(nearest) + direction;
  return ZOOM_STEPS[Math.min(Math.max(index, 0), ZOOM_STEPS.length - 1)]!;
}
