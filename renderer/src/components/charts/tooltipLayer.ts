/** What the tooltips of all charts set alike: above the chart and its neighbours, and at the pointer at once. */
export const tooltipLayer = { isAnimationActive: false, wrapperStyle: { zIndex: 20 } } as const;
