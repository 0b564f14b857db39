/** What the tooltips of all charts set alike: at the pointer at once, from where `TooltipBox` finds its place. */
export const tooltipLayer = {
  isAnimationActive: false,
  offset: 0,
  allowEscapeViewBox: { x: true, y: true },
} as const;
