import type { VTagValue } from '#page/api/VtService.ts';

/** The colours that tell keys and values apart: blue, green, amber, violet, pink, coral, olive, grey. */
const TONES = [
  'text-blue-500',
  'text-emerald-500',
  'text-amber-500',
  'text-violet-500',
  'text-pink-500',
  'text-red-400',
  'text-lime-600',
  'text-zinc-500',
];

export const toneAt = (index: number) => TONES[index % TONES.length]!;

const places = new WeakMap<readonly VTagValue[], ReadonlyMap<string, number>>();

/** Where a value stands among its key's, which can be thousands. */
export function placeOf(values: readonly VTagValue[], valueId: string): number | undefined {
  let known = places.get(values);
  if (!known) places.set(values, (known = new Map(values.map(({ id }, place) => [id, place]))));
  return known.get(valueId);
}

/** Follows the order of the key's values, so that a value keeps its colour while others are added. */
export const valueTone = (values: readonly VTagValue[], valueId: string) => toneAt(placeOf(values, valueId) ?? 0);
