/*
 * Reads a PDF page by page with pdf.js, taking a page's text where it has some and drawing it as a
 * JPEG where it has none. The library, its worker and its resource files are loaded from the app's
 * own build, and the document is destroyed at the end whether or not reading succeeded.
 */
import type { AgentFilePayload } from '#bridge/agent.ts';
import { clip, dataUrlToBase64 } from './attachment.ts';
import { MAX_EDGE } from './compressImage.ts';

/** Scanned pages beyond these are left out. */
const MAX_PICTURES = 20;

/** Character tables, fonts and decoders that some documents need, each as a file of its own. */
const resources = import.meta.glob<string>(
  '../../../../../node_modules/pdfjs-dist/{cmaps/*.bcmap,standard_fonts/*.{pfb,ttf},wasm/*.wasm}',
  { query: '?url&no-inline', import: 'default', eager: true },
);

class PackagedResources {
  async fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    // The glob's keys are source paths, its values the built addresses. The slash makes the whole
    // file name match, not just the end of a longer one.
    const address = Object.entries(resources).find(([path]) => path.endsWith(`/${filename}`))?.[1];
    if (!address) throw new Error(`There is no ${filename}`);
    // oxlint-disable-next-line eslint/no-restricted-globals -- a file of the page itself
    return new Uint8Array(await (await fetch(address)).arrayBuffer());
  }
}

async function openPdf(data: string) {
  const [pdf, { default: worker }] = await Promise.all([
    import('pdfjs-dist'),
    import('pdfjs-dist/build/pdf.worker.min.mjs?url'),
  ]);
  pdf.GlobalWorkerOptions.workerSrc = worker;
  return pdf.getDocument({
    data: Uint8Array.from(atob(data), byte => byte.charCodeAt(0)),
    BinaryDataFactory: PackagedResources,
    useWorkerFetch: false,
    disableWorkerRendering: true,
    verbosity: 0,
  });
}

type Pdf = Awaited<Awaited<ReturnType<typeof openPdf>>['promise']>;
type Page = Awaited<ReturnType<Pdf['getPage']>>;

async function readPage(page: Page): Promise<string> {
  const { items } = await page.getTextContent();
  // Items without `str` are marks of the document's structure, not text. Line breaks come only
  // from hasEOL.
  return items
    .map(item => ('str' in item ? item.str + (item.hasEOL ? '\n' : '') : ''))
    .join('')
    .trim();
}

async function picturePage(page: Page): Promise<AgentFilePayload> {
  const { width, height } = page.getViewport({ scale: 1 });
  // The longer edge becomes MAX_EDGE, also for small pages: 612 × 792 is scaled by about 2.02 and
  // drawn at 1236 × 1600.
  const viewport = page.getViewport({ scale: MAX_EDGE / Math.max(width, height) });
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(viewport.width);
  canvas.height = Math.round(viewport.height);
  await page.render({ canvas, viewport, background: '#fff' }).promise;
  return { mediaType: 'image/jpeg', data: dataUrlToBase64(canvas.toDataURL('image/jpeg', 0.9)) };
}

/** For an engine that takes no documents: the text of a PDF, and pictures of those pages that have none. */
export async function pdfToTextOrImages(data: string): Promise<{ text: string; images: AgentFilePayload[] }> {
  const loading = await openPdf(data);
  // A damaged document rejects at loading.promise, so that await has to be inside the try for
  // destroy to run.
  try {
    const pdf = await loading.promise;
    const texts: string[] = [];
    const images: AgentFilePayload[] = [];
    for (let number = 1; number <= pdf.numPages; number += 1) {
      const page = await pdf.getPage(number);
      const text = await readPage(page);
      // At the limit, pages without text are skipped but the loop goes on, because later pages may
      // still have text.
      if (text) texts.push(text);
      else if (images.length < MAX_PICTURES) images.push(await picturePage(page));
      page.cleanup();
    }
    return { text: clip(texts.join('\n\n')), images };
  } finally {
    await loading.destroy();
  }
}
