import type { ModelMessage, UserModelMessage } from 'ai';
import type { AgentRunOptions } from '../engineRun.ts';

/** The chat so far and the new question, as a provider takes them. */
export function turnMessages(
  prompt: string,
  { history, images, docs }: Pick<AgentRunOptions, 'history' | 'images' | 'docs'>,
): ModelMessage[] {
  // Messages that were only a proposal have no text; some providers refuse blank ones.
  const earlier = history.flatMap(({ role, content, ...files }): ModelMessage[] => {
    if (role === 'user' && (files.images?.length || files.docs?.length)) {
      return [question(content, files.images, files.docs)];
    }
    return content.trim() ? [{ role, content }] : [];
  });
  // They also refuse a chat that begins with an answer.
  if (earlier[0]?.role === 'assistant') earlier.unshift({ role: 'user', content: '(The question came as files.)' });
  return [...earlier, question(prompt, images, docs)];
}

type Files = NonNullable<AgentRunOptions['docs']>;

function question(prompt: string, images: Files = [], docs: Files = []): UserModelMessage {
  if (!images.length && !docs.length) return { role: 'user', content: prompt };
  return {
    role: 'user',
    content: [
      ...(prompt.trim() ? [{ type: 'text' as const, text: prompt }] : []),
      ...[...images, ...docs].map(({ data, mediaType, name }) => ({
        type: 'file' as const,
        data,
        mediaType,
        filename: name,
      })),
    ],
  };
}
