import type { AgentFilePayload, AgentSource, StoredMessage } from '#bridge/agent.ts';
import { WRITTEN_WITHOUT } from '#common/answerWarning.ts';
import { LACKS_FORMAT } from '../replies/userMessage.ts';
import type { Said } from '../engineRun.ts';

export interface Files {
  images?: AgentFilePayload[];
  docs?: AgentFilePayload[];
}

interface Kept extends Required<Files> {
  /** The model whose vendor took no request with them: each later one to it would fail, too. */
  refusedBy?: string | undefined;
}

/** A stored question or answer. */
type Message = Pick<StoredMessage, 'id' | 'role' | 'content' | 'sources'>;

const PLAIN_REFUSAL = /HTTP 4(?:00|13|15|22)\b/;

/** How the chat store notes a question's files: by name, since it doesn't hold them. */
export const fileSources = ({ images = [], docs = [] }: Files): AgentSource[] =>
  Object.entries({ image: images, file: docs }).flatMap(([prefix, files]) =>
    files.map(({ name = 'image' }, index) => ({ id: `${prefix}:${index}`, kind: 'file', title: name })),
  );

/** Earlier versions noted pictures like documents: they count as such. */
export const hasDocs = ({ sources }: Pick<StoredMessage, 'sources'>): boolean =>
  sources.some(({ id, kind }) => kind === 'file' && !id.startsWith('image:'));

const namesIn = ({ sources }: Pick<Message, 'sources'>) =>
  sources.flatMap(({ kind, title }) => (kind === 'file' ? [title] : []));

/** Warns the user: a model answers questions about a file that it never saw, too. */
export const withoutFiles = (messages: Message[]): string =>
  `${WRITTEN_WITHOUT}${messages.flatMap(namesIn).join(', ')}: attached files last until Tesvo is closed. Attach them again to ask about them.`;

/** The pictures and documents of all chats, for as long as the page shows them: until Tesvo ends. */
export class SentFiles {
  readonly #chats = new Map<string, Map<string, Kept>>();
  /** Messages with files of which the user knows that they are gone. */
  readonly #told = new Set<string>();

  keep(sessionId: string, messageId: string, { images = [], docs = [] }: Files): void {
    if (images.length + docs.length === 0) return;
    const chat = this.#chats.get(sessionId) ?? new Map<string, Kept>();
    this.#chats.set(sessionId, chat.set(messageId, { images, docs }));
  }

  /** For another try. */
  takeAgain(sessionId: string, messageId: string): Files {
    const kept = this.#chats.get(sessionId)?.get(messageId);
    if (kept) kept.refusedBy = undefined;
    return { images: kept?.images, docs: kept?.docs };
  }

  /**
   * Notes whether a model's vendor took a question's files, or those of earlier ones, which another model may have read.
   * Answers whether it refused what it was sent.
   */
  noteAnswer(sessionId: string, messageId: string, model: string, error = ''): boolean {
    const chat = this.#chats.get(sessionId);
    const kept = chat?.get(messageId);
    const lacksFormat = LACKS_FORMAT.test(error);
    const isRefused = lacksFormat || PLAIN_REFUSAL.test(error);
    if (kept) kept.refusedBy = isRefused ? model : undefined;
    else if (lacksFormat) for (const earlier of chat?.values() ?? []) earlier.refusedBy = model;
    return isRefused;
  }

  forget(sessionId: string): void {
    this.#chats.delete(sessionId);
  }

  /** A message as a model is told it, with its files or with what has become of them. */
  said(sessionId: string, message: Message, model: string): Said {
    const { role, content } = message;
    const kept = this.#chats.get(sessionId)?.get(message.id);
    if (kept && kept.refusedBy !== model) return { role, content, images: kept.images, docs: kept.docs };
    const names = namesIn(message);
    if (!names.length) return { role, content };
    return {
      role,
      content: `${content}\n\n(Attached here, but you can't read it any more: ${names.join(', ')})`.trim(),
    };
  }

  /** The messages whose files an answer to the last of them was written without. Of earlier ones each is told once. */
  takeGone(sessionId: string, said: Message[]): Message[] {
    const kept = this.#chats.get(sessionId);
    const gone = said.filter(message => namesIn(message).length > 0 && !kept?.has(message.id));
    const news = gone.filter(message => message === said.at(-1) || !this.#told.has(message.id));
    for (const { id } of news) this.#told.add(id);
    return news;
  }
}
