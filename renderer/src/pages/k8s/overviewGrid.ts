/** The four cards above a cluster's charts, inside a container. */
export const OVERVIEW_GRID = 'grid gap-3 @min-[620px]:grid-cols-2 @min-[1080px]:grid-cols-4';
