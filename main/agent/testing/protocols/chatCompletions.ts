/*
 * Translates between the chat completions format and the neutral question and parts. A request is
 * split into instructions, turns and tool names; a reply goes out either as a run of chunks under
 * one id or as a single object. Token usage is read at the very end of a stream, once the parts
 * have been drawn.
 */
import { callsOf, nextId, serverEvent, textOf, type Protocol, type Turn, type Usage } from './conversation.ts';

type Content = string | null | undefined | { type: string; text?: string }[];
interface Body {
  model: string;
  stream?: boolean;
  messages: { role: string; content?: Content; tool_calls?: { function: { name: string } }[] }[];
  tools?: { function: { name: string } }[];
  tool_choice?: unknown;
}

/**
 * Null or absent content, as in a turn that only calls tools, gives an empty text. A part without
 * text still leaves its line break.
 */
const plain = (content: Content) =>
  typeof content === 'string' ? content : (content ?? []).map(part => part.text ?? '').join('\n');
const isSystem = (role: string) => role === 'system' || role === 'developer';
const usageRecord = ({ input, output }: Usage) => ({
  prompt_tokens: input,
  completion_tokens: output,
  total_tokens: input + output,
});

/** POST …/chat/completions, of OpenAI, Azure and everybody who speaks like them. */
export const chatCompletions: Protocol = {
  // System and developer messages may stand anywhere in the list; they are taken out of the turns
  // and joined by a blank line. With tool_choice "none" the question shows no tools, so a reply
  // cannot rely on one being offered.
  read: ({ model, stream = false, messages, tools = [], tool_choice: choice }: Body) => ({
    model,
    streams: stream,
    system: messages
      .filter(({ role }) => isSystem(role))
      .map(({ content }) => plain(content))
      .join('\n\n'),
    turns: messages
      .filter(({ role }) => !isSystem(role))
      .map(({ role, content, tool_calls: calls }) => ({
        role: role as Turn['role'],
        text: plain(content),
        calls: calls?.map(call => call.function.name),
      })),
    tools: choice === 'none' ? [] : tools.map(tool => tool.function.name),
  }),
  streamType: 'text/event-stream',
  async *stream({ model }, parts, usage) {
    const id = nextId('chatcmpl');
    // `choice` is spread last so that it can replace the null finish_reason. Without a choice the
    // list is empty, as in the chunk that carries the usage.
    const chunk = (choice: object | undefined, more: object = {}) =>
      serverEvent({
        id,
        object: 'chat.completion.chunk',
        created: 1,
        model,
        choices: choice ? [{ index: 0, finish_reason: null, ...choice }] : [],
        ...more,
      });
    yield chunk({ delta: { role: 'assistant', content: '' } });
    // Serves twice: as the index of the next call, and at the end as the sign that there was one.
    let calls = 0;
    for await (const part of parts) {
      if ('text' in part) {
        yield chunk({ delta: { content: part.text } });
        continue;
      }
      const index = calls++;
      // The name and id go first with empty arguments. The arguments follow in a second chunk,
      // which the client matches by `index` alone, as it repeats neither.
      const call = { index, id: nextId('call'), type: 'function', function: { name: part.tool, arguments: '' } };
      yield chunk({ delta: { tool_calls: [call] } });
      yield chunk({ delta: { tool_calls: [{ index, function: { arguments: JSON.stringify(part.input) } }] } });
    }
    yield chunk({ delta: {}, finish_reason: calls ? 'tool_calls' : 'stop' });
    // Has to come after the loop, because usage() counts the parts drawn until then.
    yield chunk(undefined, { usage: usageRecord(usage()) });
    yield serverEvent('[DONE]');
  },
  whole({ model }, parts, usage) {
    const calls = callsOf(parts).map(({ tool, input }) => ({
      id: nextId('call'),
      type: 'function',
      function: { name: tool, arguments: JSON.stringify(input) },
    }));
    // All texts become one string, even those with calls between them; `tool_calls` is left out
    // when there are none.
    const message = {
      role: 'assistant',
      content: textOf(parts),
      ...(calls.length ? { tool_calls: calls } : {}),
    };
    return {
      id: nextId('chatcmpl'),
      object: 'chat.completion',
      created: 1,
      model,
      choices: [{ index: 0, message, finish_reason: calls.length ? 'tool_calls' : 'stop' }],
      usage: usageRecord(usage),
    };
  },
  refusal: (status, message) => ({ error: { message, type: 'invalid_request_error', code: String(status) } }),
};
