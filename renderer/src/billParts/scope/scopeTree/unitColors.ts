import type { Unit } from '#page/api/organisationCalls.ts';

/** The colours that tell siblings apart. */
export const UNIT_DOT_CSS = [
  'rgb(var(--info))',
  'rgb(var(--warning))',
  '#8b5cf6',
  'rgb(var(--success))',
  'rgb(var(--brand))',
];

export function unitDotColor(index: number): string {
  return UNIT_DOT_CSS[index % UNIT_DOT_CSS.length]!;
}

/** The colour of every cost centre by its id, the same as in the scope tree. */
export function unitDotColorMap(tree: Unit | null | undefined): Map<string, string> {
  const colors = new Map<string, string>();
  const walk = ({ children, mounts }: Unit) => {
    // Mounts go on counting where the children end.
    [...(children ?? []), ...(mounts ?? [])].forEach(({ id }, index) => colors.set(id, unitDotColor(index)));
    children?.forEach(walk);
  };
  if (tree) walk(tree);
  return colors;
}
