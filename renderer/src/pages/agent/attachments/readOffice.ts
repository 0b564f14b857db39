import { officeText, type OfficeKind } from './documentTexts.ts';
import type { OfficeAnswer, OfficeQuestion } from './office.worker.ts';

/** Longer than any sensible file takes, in milliseconds. */
const TIME_LIMIT = 30_000;

/** Reads an office file beside the page, which goes on meanwhile whatever the file holds. */
export async function readOffice(kind: OfficeKind, file: File): Promise<string> {
  const content = await file.arrayBuffer();
  if (typeof Worker === 'undefined') return officeText(kind, content);
  const worker = new Worker(new URL('./office.worker.ts', import.meta.url), { type: 'module' });
  let timer: ReturnType<typeof setTimeout> | undefined;
  try {
    return await new Promise<string>((resolve, reject) => {
      timer = setTimeout(() => reject(new Error('The file takes too long to read')), TIME_LIMIT);
      worker.addEventListener('error', ({ message }) => reject(new Error(message || 'The reader has failed')));
      worker.addEventListener('message', ({ data }: MessageEvent<OfficeAnswer>) =>
        'text' in data ? resolve(data.text) : reject(new Error(data.error)),
      );
      worker.postMessage({ kind, content } satisfies OfficeQuestion, [content]);
    });
  } finally {
    clearTimeout(timer);
    worker.terminate();
  }
}
