import { randomFrom } from './sample/random.ts';

/** Settings and prices, and how many entries a list has. */
const NEVER_ZERO =
  /^(total|amount|rate|userRate|discount|factor|index|windowSize|seasonLen|newNormalDays|sensitivity|trendSensitivity|thresholdPercentage|resourceCount)$/;
const SHARE = 0.15;

/** The same answer with some of its figures 0, each time the same ones: more of them than a sample thinks of. */
export function zeroedAnswer(value: unknown, place = ''): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map((entry, index) => zeroedAnswer(entry, `${place} ${index}`));
  const fields = Object.entries(value).map(([name, field]) => {
    const path = `${place} ${name}`;
    const isZeroed = typeof field === 'number' && !NEVER_ZERO.test(name) && randomFrom(path)() < SHARE;
    return [name, isZeroed ? 0 : zeroedAnswer(field, path)];
  });
  return Object.fromEntries(fields);
}
