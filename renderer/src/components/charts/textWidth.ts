let context: CanvasRenderingContext2D | null | undefined;
let family = '';

/** How wide a text of a chart is, in pixels. All figures count as the widest, as which they are often set. */
export function textWidth(text: string, fontSize: number, weight = 400): number {
  const widest = text.replaceAll(/\d/g, '0');
  if (context === undefined && typeof document !== 'undefined') {
    context = document.createElement('canvas').getContext('2d');
    family = getComputedStyle(document.body).fontFamily || 'sans-serif';
  }
  if (!context) return roughWidth(widest, fontSize);
  context.font = `${weight} ${fontSize}px ${family}`;
  return context.measureText(widest).width;
}

/** Where nothing can be measured: wide scripts take a whole font size, all others 0.6. */
function roughWidth(text: string, fontSize: number): number {
  let width = 0;
  for (const character of text) width += character.codePointAt(0)! >= 0x2e80 ? fontSize : 0.6 * fontSize;
  return width;
}

/** The longest start of some characters that fits. */
function fitting(characters: readonly string[], fits: (length: number) => boolean): number {
  let [least, most] = [0, characters.length];
  while (least < most) {
    const middle = Math.ceil((least + most) / 2);
    if (fits(middle)) least = middle;
    else most = middle - 1;
  }
  return least;
}

/** The text, or as much of its beginning as fits before an ellipsis. */
export function fitLabel(text: string, room: number, fontSize: number, weight?: number): string {
  if (textWidth(text, fontSize, weight) <= room) return text;
  const characters = Array.from(text);
  const cut = (length: number) => `${characters.slice(0, length).join('')}…`;
  return cut(fitting(characters, length => textWidth(cut(length), fontSize, weight) <= room));
}

/** A path, of which what lies above the last name gives way first: "…shop/Checkout". */
export function fitPath(path: string, room: number, fontSize: number): string {
  const end = path.lastIndexOf('/');
  if (end <= 0 || textWidth(path, fontSize) <= room) return fitLabel(path, room, fontSize);
  const name = path.slice(end);
  if (textWidth(`…${name}`, fontSize) > room) return fitLabel(name.slice(1), room, fontSize);
  const parents = Array.from(path.slice(0, end));
  const cut = (length: number) =>
    `…${parents
      .slice(parents.length - length)
      .join('')
      .trimStart()}${name}`;
  return cut(fitting(parents, length => textWidth(cut(length), fontSize) <= room));
}
