/**
 * The cards above a bill. They are as high as a month of six weeks needs, whatever they hold and before they hold it:
 * what stands below must not move when they come, nor with another month.
 */
export const SUMMARY_GRID =
  'grid auto-rows-[minmax(328px,auto)] grid-flow-dense gap-3 @min-[620px]:grid-cols-2 @min-[1080px]:grid-cols-4';
