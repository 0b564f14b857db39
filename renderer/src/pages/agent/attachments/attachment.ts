import type { AgentFilePayload } from '#bridge/agent.ts';

/** A file that will go with the next question. */
export interface ChatAttachment {
  id: string;
  kind: 'image' | 'doc' | 'text';
  /** Of a picture or a document. */
  dataUrl: string;
  /** What was read from a text. */
  text: string;
  mediaType: string;
  name: string;
}

export interface AttachedText {
  name: string;
  content: string;
}

/** A text is stored with its question and sent again with every later one. */
export const MAX_TEXT_CHARS = 60_000;

export const newId = (): string => `${Date.now()}-${Math.random().toString(36).slice(2, 8)}`;

export function clip(text: string): string {
  return text.length > MAX_TEXT_CHARS ? `${text.slice(0, MAX_TEXT_CHARS)}\n… (content too long, truncated)` : text;
}

export const textAttachment = (name: string, text: string, mediaType: string): ChatAttachment => ({
  id: newId(),
  kind: 'text',
  dataUrl: '',
  text: clip(text),
  mediaType,
  name,
});

export function readAsDataUrl(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(new Error('Could not read the file', { cause: reader.error }));
    reader.readAsDataURL(file);
  });
}

export const dataUrlToBase64 = (dataUrl: string): string => dataUrl.slice(dataUrl.indexOf(',') + 1);

export interface SplitAttachments {
  images: AgentFilePayload[];
  docs: AgentFilePayload[];
  texts: AttachedText[];
}

/** By the way in which they travel. */
export function splitAttachments(attachments: readonly ChatAttachment[]): SplitAttachments {
  const payloads = (kind: ChatAttachment['kind']) =>
    attachments
      .filter(attachment => attachment.kind === kind)
      .map(({ mediaType, dataUrl, name }) => ({ mediaType, data: dataUrlToBase64(dataUrl), name }));
  const texts = attachments.filter(({ kind }) => kind === 'text');
  return {
    images: payloads('image'),
    docs: payloads('doc'),
    texts: texts.map(({ name, text }) => ({ name, content: text })),
  };
}

export const ATTACHED = '[Attached file: ';
/** Stands between the texts of attached files and the question. */
export const RULE = '\n\n---\n\n';

/** What stands in front of a question with texts. */
export function buildTextPreamble(texts: readonly AttachedText[]): string {
  if (!texts.length) return '';
  return texts.map(({ name, content }) => `${ATTACHED}${name}]\n${content}`).join('\n\n') + RULE;
}
