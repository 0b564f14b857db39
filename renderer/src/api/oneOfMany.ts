import { aFewAtATime } from '#common/aFewAtATime.ts';

/** For views that ask the same of each of many things: all their requests together leave room for others. */
export const oneOfMany = aFewAtATime(8);
