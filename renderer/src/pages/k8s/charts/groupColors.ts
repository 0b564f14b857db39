/** Of spare capacity, but in areas and flows. No group shares it. */
const IDLE_COLOR = 2;

const idleColor = (colors: readonly string[]) => colors[IDLE_COLOR % colors.length]!;

/** The colours of groups by their rank. */
export function groupColors(names: readonly string[], idle: string, colors: readonly string[]): string[] {
  const others =
    names.includes(idle) && colors.length > 1 ? colors.filter(color => color !== idleColor(colors)) : colors;
  let rank = 0;
  return names.map(name => (name === idle ? idleColor(colors) : others[rank++ % others.length]!));
}
