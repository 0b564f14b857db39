/**
 * The cards above a bill. They always have the height of a calendar month with six weeks, also while they load, so that
 * nothing below them moves.
 */
export const SUMMARY_GRID =
  'grid auto-rows-[minmax(328px,auto)] grid-flow-dense gap-3 @min-[620px]:grid-cols-2 @min-[1080px]:grid-cols-4';
