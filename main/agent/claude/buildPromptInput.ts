import type { SDKUserMessage } from '@anthropic-ai/claude-agent-sdk';
import type { AgentFilePayload } from '#bridge/agent.ts';

type Content = Exclude<SDKUserMessage['message']['content'], string>;

/** A plain text, or with attachments one message of the user's. */
export function buildPromptInput(
  text: string,
  images: AgentFilePayload[] = [],
  docs: AgentFilePayload[] = [],
): string | AsyncIterable<SDKUserMessage> {
  if (images.length === 0 && docs.length === 0) return text;
  const source = ({ mediaType, data }: AgentFilePayload) => ({ type: 'base64', media_type: mediaType, data });
  // The page offers only types that Claude takes.
  const content = [
    ...(text.trim() ? [{ type: 'text', text }] : []),
    ...images.map(image => ({ type: 'image', source: source(image) })),
    ...docs.map(doc => ({ type: 'document', title: doc.name, source: source(doc) })),
  ] as Content;
  return (async function* () {
    yield { type: 'user', message: { role: 'user', content }, parent_tool_use_id: null } satisfies SDKUserMessage;
  })();
}
