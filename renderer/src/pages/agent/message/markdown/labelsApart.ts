/** In degrees: as flat as a month of days allows. */
const SLOPE = 45;
const RISE = Math.sin((SLOPE * Math.PI) / 180);
/** Between two labels, in units of the drawing. */
const GAP = 6;

const AXIS = /<g class="bottom-axis"[^]*?(?=<g class="(?:top|left|right)-axis"|$)/;
const LABEL = /(<text[^>]*?) text-anchor="middle" transform="translate\(([-\d.]+),([-\d.]+)\) rotate\(0\)">([^<]*)/g;

/** About as wide as a text is drawn; Chinese characters are as wide as high. */
const widthOf = (text: string, size: number) =>
  Array.from(text).reduce((width, letter) => width + (letter > '\u2E7F' ? size : size * 0.56), 0);

/**
 * A drawn chart whose labels below can be read. The library writes them in one line, however many or long they are: the
 * days of a month, or the names of services, would stand on top of each other.
 */
export function labelsApart(drawing: string): string {
  const [axis = ''] = AXIS.exec(drawing) ?? [];
  const [row = ''] = /(?<=<g class="label">)[^]*?(?=<\/g>)/.exec(axis) ?? [];
  const size = Number(/font-size="([\d.]+)"/.exec(row)?.[1]);
  const labels = Array.from(row.matchAll(LABEL), ([, , x, , text = '']) => ({
    x: Number(x),
    width: widthOf(text, size),
  }));
  const isTight = labels.some(({ x, width }, index) => {
    const next = labels[index + 1];
    return next && (width + next.width) / 2 + GAP > next.x - x;
  });
  if (!isTight) return drawing;
  const below = Math.ceil(Math.max(...labels.map(({ width }) => width)) * RISE);
  const beside = Math.ceil(Math.max(0, ...labels.map(({ x, width }) => width * RISE + GAP - x)));
  const sloping = row.replace(
    LABEL,
    (_label, start: string, x: string, y: string, text: string) =>
      `${start} text-anchor="end" transform="translate(${x},${y}) rotate(-${SLOPE})">${text}`,
  );
  const title = (text: string) =>
    text.replace(/translate\(([-\d.]+),([-\d.]+)\)/, (_place, x, y) => `translate(${x},${Number(y) + below})`);
  const drawn = axis.replace(row, () => sloping).replace(/<g class="title">[^]*?<\/g>/, title);
  const wider = (width: string) => Number(width) + beside;
  const higher = (height: string) => Number(height) + below;
  return drawing
    .replace(axis, () => drawn)
    .replace(
      /viewBox="([-\d.]+) ([-\d.]+) ([\d.]+) ([\d.]+)"/,
      (_box, left, top, width, height) => `viewBox="${Number(left) - beside} ${top} ${wider(width)} ${higher(height)}"`,
    )
    .replace(
      /<rect width="([\d.]+)" height="([\d.]+)" class="background"/,
      (_rect, width, height) =>
        `<rect x="${-beside}" width="${wider(width)}" height="${higher(height)}" class="background"`,
    );
}
