const SIZES = ['text-headline', 'text-[24px]', 'text-[20px]', 'text-[16px]', 'text-body'] as const;

/** The most characters that a large amount may have in each size. */
const LIMITS = { 1: [9, 12, 15, 18], 2: [0, 10, 13, 16], 3: [0, 0, 13, 16] };

/** Long amounts shrink, so that they are never cut off. `start`: the largest size that the place allows. */
export function amountFontSizeClass(text: string, start: 1 | 2 | 3 = 1): string {
  const step = LIMITS[start].findIndex(limit => text.length <= limit);
  return SIZES[step < 0 ? SIZES.length - 1 : step]!;
}
