/*
 * Turns a list of contradictions into Markdown-like text, one section per place, the places with
 * the most contradictions first; equal counts keep the order in which they were first met.
 */
import type { Contradiction } from './Findings.ts';

const money = new Intl.NumberFormat('en', { minimumFractionDigits: 2, maximumFractionDigits: 2 });
/**
 * Zero is printed as 0.00; an undefined amount becomes "nothing", and a string passes unchanged.
 */
const text = (amount: number | string | undefined) =>
  typeof amount === 'number' ? money.format(amount) : (amount ?? 'nothing');

/** What contradicts others in the same place is mostly of the same cause. */
export function report(contradictions: readonly Contradiction[], mostOfEach = Infinity): string {
  const places = [...Map.groupBy(contradictions, ({ fact }) => fact.place)].sort(([, a], [, b]) => b.length - a.length);
  return places
    .map(([place, list]) => {
      // The heading counts the full list, even when mostOfEach cuts the lines.
      const lines = list
        .slice(0, mostOfEach)
        .flatMap(({ fact, most }) => [
          `- ${fact.of}: ${text(fact.amount)}${most ? `, but ${text(most.amount)} in ${most.place}` : ''}`,
          `    ${fact.address}`,
          ...(most && most.address !== fact.address ? [`    ${most.address}`] : []),
        ]);
      return [`## ${place} (${list.length})`, ...lines, ''].join('\n');
    })
    .join('\n');
}
