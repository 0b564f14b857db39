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

/** As a JPEG of at most that size. */
function redraw(image: HTMLImageElement): string {
  // A drawing may have no size of its own.
  const width = image.naturalWidth || MAX_EDGE;
  const height = image.naturalHeight || MAX_EDGE;
  const scale = Math.min(1, MAX_EDGE / Math.max(width, height));
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(width * scale);
  canvas.height = Math.round(height * scale);
  const drawing = canvas.getContext('2d');
  if (!drawing) throw new Error('Nothing can be drawn');
  // JPEG has no transparency: without a ground of its own, dark text would stand on black.
  drawing.fillStyle = '#fff';
  drawing.fillRect(0, 0, canvas.width, canvas.height);
  drawing.drawImage(image, 0, 0, canvas.width, canvas.height);
  return canvas.toDataURL('image/jpeg', 0.9);
}

/** A picture in a form and at a size that a model can use. It fails for one of another form that can't be read here. */
export async function compressImage(file: File): Promise<ChatAttachment> {
  const original = await readAsDataUrl(file);
  const isTaken = TAKEN.includes(file.type);
  const isFine = ({ naturalWidth, naturalHeight }: HTMLImageElement) =>
    isTaken && Math.max(naturalWidth, naturalHeight) <= MAX_EDGE;
  const redrawn = await decodeImage(original)
    .then(image => (isFine(image) ? null : redraw(image)))
    .catch((error: unknown) => {
      if (!isTaken) throw error;
      return null;
    });
  return {
    id: newId(),
    kind: 'image',
    dataUrl: redrawn ?? original,
    text: '',
    mediaType: redrawn ? 'image/jpeg' : file.type,
    name: file.name || 'image',
  };
}
