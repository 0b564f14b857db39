/** To cents, halves upwards; what is no number counts as 0. */
export const r2 = (value: number | null | undefined): number => (Math.round((value || 0) * 100) || 0) / 100;

/** The change in percent, not rounded. */
export const pct = (curr: number, prev: number): number | null =>
  prev === 0 ? null : ((curr - prev) / Math.abs(prev)) * 100;

/** In list order: page and host must add up to the same last digit. */
export const sum = (values: readonly number[]): number => values.reduce((total, value) => total + value, 0);

/** 32-bit FNV-1a over the text's UTF-16 code units, in base 36. */
export function hash(text: string): string {
  let value = 2166136261;
  for (let index = 0; index < text.length; index++) value = Math.imul(value ^ text.charCodeAt(index), 16777619);
  return (value >>> 0).toString(36);
}
