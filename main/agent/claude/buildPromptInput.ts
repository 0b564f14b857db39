import type { SDKUserMessage } from '@anthropic-ai/claude-agent-sdk';
import type { AgentFilePayload } from '#bridge/agent.ts';

type Content = Exclude<SDKUserMessage['message']['content'], string>;

export const END_OF_MESSAGE = '[End of the message]';

/**
 * One message of the user's. In a text that stands last Claude Code carries out what begins with "/", and reads the files
 * behind every "@": anybody's name for an account or a tag could send the user's own files to the vendor.
 */
export async function* buildPromptInput(
  text: string,
  images: AgentFilePayload[] = [],
  docs: AgentFilePayload[] = [],
): AsyncGenerator<SDKUserMessage> {
  const source = ({ mediaType, data }: AgentFilePayload) => ({ type: 'base64', media_type: mediaType, data });
  // The page offers only types that Claude takes.
  const files = [
    ...images.map(image => ({ type: 'image', source: source(image) })),
    ...docs.map(doc => ({ type: 'document', title: doc.name, source: source(doc) })),
  ];
  const content = [
    ...(text.trim() ? [{ type: 'text', text }] : []),
    ...(files.length > 0 ? files : [{ type: 'text', text: END_OF_MESSAGE }]),
  ] as Content;
  yield { type: 'user', message: { role: 'user', content }, parent_tool_use_id: null };
}
