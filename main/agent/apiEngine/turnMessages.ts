import type { ModelMessage, UserModelMessage } from 'ai';
import type { AgentRunOptions, Said } from '../engineRun.ts';

/** The chat so far and the new question, as a provider takes them. */
export function turnMessages(
  prompt: string,
  { history, images, docs }: Pick<AgentRunOptions, 'history' | 'images' | 'docs'>,
): ModelMessage[] {
  // Messages that were only a proposal have no text; some providers refuse blank ones.
  const earlier = history.filter(
    ({ content, ...files }) => content.trim() || files.images?.length || files.docs?.length,
  );
  const said = inTurns([...earlier, { role: 'user', content: prompt, images, docs }]);
  // They also refuse a chat that begins with an answer.
  if (said[0]?.role === 'assistant') said.unshift({ role: 'user', content: '(The question came as files.)' });
  return said.map(({ role, content, ...files }) =>
    role === 'assistant' ? { role, content } : question(content, files.images, files.docs),
  );
}

/**
 * What one side said twice in a row as one message: an answer that broke off stands behind the one that it was to replace, and
 * a proposal leaves its question without an answer. Some providers refuse all that is asked after that.
 */
function inTurns(messages: Said[]): Said[] {
  const turns: Said[] = [];
  for (const said of messages) {
    const before = turns.at(-1);
    if (before?.role !== said.role) turns.push(said);
    else {
      turns[turns.length - 1] = {
        role: said.role,
        content: [before.content, said.content].filter(text => text.trim()).join('\n\n'),
        images: [...(before.images ?? []), ...(said.images ?? [])],
        docs: [...(before.docs ?? []), ...(said.docs ?? [])],
      };
    }
  }
  return turns;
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
