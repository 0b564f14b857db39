import { type ChatAttachment, newId, readAsDataUrl } from './attachment.ts';

/** Pixels of a picture's longer edge. */
export const MAX_EDGE = 1600;

function decodeImage(dataUrl: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image();
    image.onload = () => resolve(image);
    image.onerror = () => reject(new Error('Could not decode the image'));
    image.src = dataUrl;
  });
}

/** What every vendor reads. */
const TAKEN = ['image/png', 'image/jpeg', 'image/webp', 'image/gif'];

function canvasOf(width: number, height: number) {
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(width);
  canvas.height = Math.round(height);
  const drawing = canvas.getContext('2d', { willReadFrequently: true });
  if (!drawing) throw new Error('Nothing can be drawn');
  return { canvas, drawing };
}

/** Part of a picture, in its own pixels. */
interface Part {
  left?: number;
  right?: number;
  top?: number;
  bottom?: number;
}

/** As a JPEG of at most that size: all of it, or a part. */
function redraw(image: HTMLImageElement, part: Part = {}): string {
  const { left = 0, top = 0, right = image.naturalWidth, bottom = image.naturalHeight } = part;
  // A drawing may have no size of its own.
  const width = right - left || MAX_EDGE;
  const height = bottom - top || MAX_EDGE;
  const scale = Math.min(1, MAX_EDGE / Math.max(width, height));
  const { canvas, drawing } = canvasOf(width * scale, height * scale);
  // JPEG has no transparency: without a ground of its own, dark text would stand on black.
  drawing.fillStyle = '#fff';
  drawing.fillRect(0, 0, canvas.width, canvas.height);
  const [wide, high] = [image.naturalWidth || width, image.naturalHeight || height];
  drawing.drawImage(image, -left * scale, -top * scale, wide * scale, high * scale);
  return canvas.toDataURL('image/jpeg', 0.9);
}

/** The emptiest row of pixels between two others: a cut there goes through no line of writing. */
function emptiestRow(image: HTMLImageElement, top: number, end: number): number {
  const { canvas, drawing } = canvasOf(image.naturalWidth, end - top);
  drawing.drawImage(image, 0, -top);
  const { data } = drawing.getImageData(0, 0, canvas.width, canvas.height);
  const contrasts = Array.from({ length: canvas.height }, (_, row) => {
    let contrast = 0;
    for (let at = row * canvas.width * 4 + 4; at < (row + 1) * canvas.width * 4; at += 4) {
      contrast += Math.abs(data[at]! - data[at - 4]!);
    }
    return contrast;
  });
  return top + contrasts.indexOf(Math.min(...contrasts));
}

/** Pixels that a screenshot's width needs so that its figures can be read and needn't be guessed. */
const LEGIBLE = 700;

/** Its width by its height. */
const SCREEN = 16 / 9;

/** The pieces of a picture of a long page, such as a whole bill, or of several screens side by side; of any other none. */
function cut(image: HTMLImageElement): string[] {
  const { naturalWidth: width, naturalHeight: height } = image;
  const screens = Math.min(Math.round(width / height / SCREEN), Math.floor(width / MAX_EDGE));
  if (screens > 1) {
    const border = (index: number) => Math.round((width * index) / screens);
    return Array.from({ length: screens }, (_, index) =>
      redraw(image, { left: border(index), right: border(index + 1) }),
    );
  }
  if (height <= MAX_EDGE || (width * MAX_EDGE) / height >= LEGIBLE) return [];
  const longest = Math.max(width, MAX_EDGE);
  const pieces: string[] = [];
  for (let top = 0; top < height;) {
    const end = top + longest;
    const next = end < height ? emptiestRow(image, Math.round(end - longest / 10), end) : height;
    pieces.push(redraw(image, { top, bottom: next }));
    top = next;
  }
  return pieces;
}

/** A picture in a form and at a size that a model can use. It fails for one of another form that can't be read here. */
export async function compressImage(file: File): Promise<ChatAttachment> {
  const original = await readAsDataUrl(file);
  const isTaken = TAKEN.includes(file.type);
  const isFine = ({ naturalWidth, naturalHeight }: HTMLImageElement) =>
    isTaken && Math.max(naturalWidth, naturalHeight) <= MAX_EDGE;
  const { redrawn, pieces = [] } = await decodeImage(original)
    .then(image => (isFine(image) ? {} : { redrawn: redraw(image), pieces: cut(image) }))
    .catch((error: unknown): { redrawn?: string; pieces?: string[] } => {
      if (!isTaken) throw error;
      return {};
    });
  return {
    id: newId(),
    kind: 'image',
    dataUrl: redrawn ?? original,
    ...(pieces.length > 0 && { pieces }),
    text: '',
    mediaType: redrawn ? 'image/jpeg' : file.type,
    name: file.name || 'image',
  };
}
