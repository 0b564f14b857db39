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

/** Follows the order of the key's values, so that a value keeps its colour while others are added. */
export function valueTone(values: readonly VTagValue[], valueId: string): string {
  return toneAt(
    Math.max(
      0,
      values.findIndex(({ id }) => id === valueId),
    ),
  );
}
