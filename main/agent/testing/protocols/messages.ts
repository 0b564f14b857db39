/*
 * Speaks the Anthropic messages format. Reading turns one message into several turns where it
 * mixes tool results with text, and sets aside text that did not come from the user. Streaming
 * wraps the parts in numbered content blocks, which must be opened, filled and closed in turn;
 * neighbouring texts share one. The final usage and stop reason follow after the last block.
 */
import { END_OF_MESSAGE } from '../../claude/buildPromptInput.ts';
import { nextId, serverEvent, type Protocol, type ReplyPart, type Turn, type Usage } from './conversation.ts';

type Content = string | Block[];
interface Block {
  type: string;
  text?: string;
  name?: string;
  content?: Content;
}
interface Body {
  model: string;
  stream?: boolean;
  system?: Content;
  messages: { role: 'user' | 'assistant' | 'system'; content: Content }[];
  tools?: { name: string }[];
}

/**
 * Lets the rest of the code handle blocks alone. Absent content becomes one block of empty text,
 * so plain() gives an empty string for it.
 */
const blocks = (content: Content = ''): Block[] =>
  typeof content === 'string' ? [{ type: 'text', text: content }] : content;
const plain = (content?: Content): string =>
  blocks(content)
    .map(({ text = '' }) => text)
    .join('\n');

/** A user's message holds what tools answered, too: each becomes a turn. */
function turnsOf({ role, content }: Body['messages'][number]): Turn[] {
  // Instructions of the program, which belong to neither side of the conversation.
  if (role === 'system') return [];
  const all = blocks(content);
  const results = all.filter(({ type }) => type === 'tool_result');
  // Text that accompanies a tool's picture, and the end marker. Left in, such a block could be the
  // last text of a message and be mistaken for the user's words.
  const isOfTheTool = (text = '') => text.startsWith('[Image: source:') || text === END_OF_MESSAGE;
  const texts = all.filter(({ type, text }) => type === 'text' && !isOfTheTool(text));
  const calls = all.filter(({ type }) => type === 'tool_use').map(({ name = '' }) => name);
  // Tool answers come before the sender's own turn. If nothing but answers is left, there is no
  // user turn, so the tool's answer stays the latest. From a user's texts "remark" and "call
  // weather" the last is taken; an assistant's are joined by line breaks.
  return [
    ...results.map((result): Turn => ({ role: 'tool', text: plain(result.content) })),
    // Programs put remarks of their own in front of what the user wrote, and behind pictures.
    ...(texts.length || calls.length
      ? [{ role, text: role === 'user' ? (texts.at(-1)?.text ?? '') : plain(texts), calls }]
      : []),
  ];
}

const usageRecord = ({ input, output }: Usage) => ({ input_tokens: input, output_tokens: output });
const blockOf = (part: ReplyPart) =>
  'text' in part
    ? { type: 'text', text: part.text }
    : { type: 'tool_use', id: nextId('toolu'), name: part.tool, input: part.input };

/** POST …/v1/messages, of Anthropic and everybody who speaks like them. */
export const messages: Protocol = {
  read: ({ model, stream = false, system, messages: sent, tools = [] }: Body) => ({
    model,
    streams: stream,
    system: plain(system),
    turns: sent.flatMap(turnsOf),
    tools: tools.map(({ name }) => name),
  }),
  streamType: 'text/event-stream',
  async *stream({ model }, parts, usage) {
    // The type is given twice, in the event line and inside the data.
    const event = (type: string, data: object = {}) => serverEvent({ type, ...data }, type);
    const message = { id: nextId('msg'), type: 'message', role: 'assistant', model, content: [] };
    // The input is known from the start. The output is set to 1 here, and the count that matters
    // comes with message_delta.
    const begun = { stop_reason: null, stop_sequence: null, usage: usageRecord({ ...usage(), output: 1 }) };
    yield event('message_start', { message: { ...message, ...begun } });
    let index = -1;
    let isTextOpen = false;
    let hasCalled = false;
    for await (const part of parts) {
      const isText = 'text' in part;
      // Opens a block for a call, or for a text after a call or at the start. Parts text, text,
      // call make block 0 with two deltas, then block 1.
      if (!isText || !isTextOpen) {
        if (isTextOpen) yield event('content_block_stop', { index });
        index++;
        const block = blockOf(part);
        // The block is announced without its content, because the deltas supply it; with the
        // content left in, a client that adds them up would have it twice.
        const empty = isText ? { ...block, text: '' } : { ...block, input: {} };
        yield event('content_block_start', { index, content_block: empty });
      }
      const delta = isText
        ? { type: 'text_delta', text: part.text }
        : { type: 'input_json_delta', partial_json: JSON.stringify(part.input) };
      yield event('content_block_delta', { index, delta });
      // A call arrives whole in one delta, so its block closes straight away, while a text block
      // waits for more.
      if (!isText) yield event('content_block_stop', { index });
      isTextOpen = isText;
      hasCalled ||= !isText;
    }
    if (isTextOpen) yield event('content_block_stop', { index });
    const end = { stop_reason: hasCalled ? 'tool_use' : 'end_turn', stop_sequence: null };
    // Comes after the last block has closed and the parts are drained, so usage() covers the full
    // reply.
    yield event('message_delta', { delta: end, usage: usageRecord(usage()) });
    yield event('message_stop');
  },
  whole: ({ model }, parts, usage) => ({
    id: nextId('msg'),
    type: 'message',
    role: 'assistant',
    model,
    content: parts.map(blockOf),
    stop_reason: parts.some(part => 'tool' in part) ? 'tool_use' : 'end_turn',
    stop_sequence: null,
    usage: usageRecord(usage),
  }),
  // Status 401 gets a type of its own; other refusals share the general one.
  refusal: (status, message) => ({
    type: 'error',
    error: { type: status === 401 ? 'authentication_error' : 'api_error', message },
  }),
};
