import { pause } from '#page/api/parseInSteps.ts';

let last = Promise.resolve();

/** Panels that share a read have their data at the same moment. Drawn one after the other they keep nobody waiting. */
export function inTurn(): Promise<void> {
  last = last.then(pause);
  return last;
}
