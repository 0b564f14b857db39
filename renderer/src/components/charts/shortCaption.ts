/** A span of days or months on two lines, for a small ring. */
export function shortCaption(caption: string): string {
  const parts = caption.split(' ~ ');
  const [start, end] = parts;
  if (parts.length !== 2 || !start || !end) return caption;
  const isDay = (text: string) => /^\d{4}-\d{2}-\d{2}$/.test(text);
  const year = start.slice(0, 4);
  if (!isDay(start) || !isDay(end) || !end.startsWith(year)) return `${start}\n– ${end}`;
  const day = (text: string) => text.slice(5).replace('-', '/');
  return `${year}\n${day(start)}–${day(end)}`;
}
