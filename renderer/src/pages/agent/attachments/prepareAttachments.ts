import type { AgentFilePayload } from '#bridge/agent.ts';
import { buildTextPreamble, type ChatAttachment, splitAttachments } from './attachment.ts';
import { PDF_MIME } from './fileKinds.ts';

export interface PreparedAttachments {
  /** Stands in front of the question. */
  preamble: string;
  images: AgentFilePayload[];
  docs: AgentFilePayload[];
  /** What the question's turn shows of them besides the texts. */
  shown: { images: string[]; docNames: string[] };
}

/** Attachments as they are sent to an engine. Codex takes no PDF as such: it gets what can be read of it. */
export async function prepareAttachments(
  attachments: readonly ChatAttachment[],
  engine: string | undefined,
): Promise<PreparedAttachments> {
  const { images, docs, texts } = splitAttachments(attachments);
  const kept: AgentFilePayload[] = [];
  for (const doc of docs) {
    const read = engine === 'codex' && doc.mediaType === PDF_MIME ? await readPdf(doc) : null;
    if (read?.text) texts.push({ name: doc.name ?? '', content: read.text });
    if (read) images.push(...read.images);
    if (!read?.text && !read?.images.length) kept.push(doc);
  }
  return {
    preamble: buildTextPreamble(texts),
    images,
    docs: kept,
    shown: {
      images: images.map(({ mediaType, data }) => `data:${mediaType};base64,${data}`),
      docNames: kept.map(({ name = '' }) => name),
    },
  };
}

async function readPdf({ data, name }: AgentFilePayload) {
  try {
    const { pdfToTextOrImages } = await import('./pdfToTextOrImages.ts');
    return await pdfToTextOrImages(data);
  } catch (error) {
    console.warn(`[agent] ${name} goes as a document, it could not be read`, error);
    return null;
  }
}
