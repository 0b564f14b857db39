import type { Contradiction } from './Findings.ts';

const text = (amount: number | undefined) =>
  amount === undefined
    ? 'nothing'
    : amount.toLocaleString('en', { minimumFractionDigits: 2, maximumFractionDigits: 2 });

/** Contradictions of the same two places are mostly of the same cause. */
export function report(contradictions: readonly Contradiction[], mostOfEach = Infinity): string {
  const kindOf = ({ first, other }: Contradiction) => `${other.place}  ≠  ${first.place}`;
  const kinds = [...Map.groupBy(contradictions, kindOf)].sort(([, a], [, b]) => b.length - a.length);
  return kinds
    .map(([kind, list]) => {
      const lines = list
        .slice(0, mostOfEach)
        .map(({ of, first, other }) =>
          [
            `- ${of}: ${text(other.amount)} for ${text(first.amount)}`,
            `    ${other.address}`,
            ...(first.address === other.address ? [] : [`    ${first.address}`]),
          ].join('\n'),
        );
      return `## ${kind} (${list.length})\n${lines.join('\n')}\n`;
    })
    .join('\n');
}
