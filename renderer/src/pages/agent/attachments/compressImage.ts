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

/** As a smaller JPEG; null when it is small enough as it is. */
function scaleDown(image: HTMLImageElement): string | null {
  const { naturalWidth: width, naturalHeight: height } = image;
  const longer = Math.max(width, height);
  if (longer <= MAX_EDGE) return null;
  const canvas = document.createElement('canvas');
  canvas.width = Math.round((width * MAX_EDGE) / longer);
  canvas.height = Math.round((height * MAX_EDGE) / longer);
  const drawing = canvas.getContext('2d');
  if (!drawing) return null;
  // JPEG has no transparency: without a ground of its own, dark text would stand on black.
  drawing.fillStyle = '#fff';
  drawing.fillRect(0, 0, canvas.width, canvas.height);
  drawing.drawImage(image, 0, 0, canvas.width, canvas.height);
  return canvas.toDataURL('image/jpeg', 0.9);
}

/** A picture at a size that a model can use. One that can't be decoded here goes as it is. */
export async function compressImage(file: File): Promise<ChatAttachment> {
  const original = await readAsDataUrl(file);
  const scaled = await decodeImage(original).then(scaleDown, () => null);
  return {
    id: newId(),
    kind: 'image',
    dataUrl: scaled ?? original,
    text: '',
    mediaType: scaled ? 'image/jpeg' : file.type,
    name: file.name || 'image',
  };
}
