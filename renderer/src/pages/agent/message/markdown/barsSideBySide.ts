/**
 * A drawn chart in which several rows of bars stand beside each other. The library puts them in one place: the last row
 * would hide what is lower in those before, and seem to be stacked with what is higher.
 */
export function barsSideBySide(drawing: string, isHorizontal: boolean): string {
  const rows = /(?<=<g class="bar-plot-\d+"[^>]*>)[^]*?(?=<\/g>)/g;
  const count = drawing.match(rows)?.length ?? 0;
  if (count < 2) return drawing;
  const [start, size] = isHorizontal ? ['y', 'height'] : ['x', 'width'];
  const place = new RegExp(`( ${start}=")([^"]+)("[^>]*? ${size}=")([^"]+)`, 'g');
  let rowsBefore = 0;
  return drawing.replace(rows, bars => {
    const before = rowsBefore++;
    return bars.replace(place, (_bar, toStart: string, from: string, toSize: string, room: string) => {
      const width = Number(room) / count;
      return `${toStart}${Number(from) + before * width}${toSize}${width}`;
    });
  });
}
