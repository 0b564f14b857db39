/*
 * Speaks the Responses format, in which a conversation is a flat list of items: messages, calls
 * and call outputs. In a stream, texts in a row are gathered into one message item, and a call
 * closes that message before taking its own place. Finished items are collected as they close,
 * since the last event repeats the whole output together with the usage.
 */
import { nextId, serverEvent, type Protocol, type ReplyPart, type Turn, type Usage } from './conversation.ts';

type Content = string | { text?: string }[];
interface Body {
  model: string;
  stream?: boolean;
  instructions?: string;
  input: string | { type?: string; role?: string; content?: Content; name?: string; output?: Content }[];
  tools?: { name?: string }[];
}

/**
 * Absent content gives an empty text; several parts are joined by line breaks.
 */
const plain = (content: Content = '') =>
  typeof content === 'string' ? content : content.map(part => part.text ?? '').join('\n');
const isSystem = (role?: string) => role === 'system' || role === 'developer';
const usageRecord = ({ input, output }: Usage) => ({
  input_tokens: input,
  input_tokens_details: { cached_tokens: 0 },
  output_tokens: output,
  output_tokens_details: { reasoning_tokens: 0 },
  total_tokens: input + output,
});

/**
 * Makes new ids each time it is called, so an item that appears in several events has to be built
 * once and reused.
 */
const itemOf = (part: ReplyPart) =>
  'text' in part
    ? {
        type: 'message',
        id: nextId('msg'),
        role: 'assistant',
        status: 'completed',
        content: [{ type: 'output_text', text: part.text, annotations: [] }],
      }
    : {
        type: 'function_call',
        id: nextId('fc'),
        call_id: nextId('call'),
        name: part.tool,
        arguments: JSON.stringify(part.input),
        status: 'completed',
      };

/** POST …/responses, OpenAI's own newer form. */
export const responses: Protocol = {
  read: ({ model, stream = false, instructions = '', input, tools = [] }: Body) => {
    // A bare string is short for one message from the user. That item has no `type`, hence the
    // `in` checks below.
    const items = typeof input === 'string' ? [{ role: 'user', content: input }] : input;
    return {
      model,
      streams: stream,
      system: [instructions, ...items.filter(({ role }) => isSystem(role)).map(item => plain(item.content))]
        .filter(Boolean)
        .join('\n\n'),
      turns: items.flatMap((item): Turn[] => {
        // A call is an item of its own, so an assistant's text and the call after it become two
        // turns.
        if ('type' in item && item.type === 'function_call')
          return [{ role: 'assistant', text: '', calls: [item.name!] }];
        if ('type' in item && item.type === 'function_call_output') return [{ role: 'tool', text: plain(item.output) }];
        // Passes over items without a role, and over system and developer messages, whose text has
        // gone into `system`.
        if (!item.role || isSystem(item.role)) return [];
        return [{ role: item.role as Turn['role'], text: plain(item.content) }];
      }),
      tools: tools.flatMap(({ name }) => name ?? []),
    };
  },
  streamType: 'text/event-stream',
  async *stream({ model }, parts, usage) {
    // The copies made by spreading share this `output` array. The first event is turned into text
    // at once and so shows it empty; the last one shows it filled.
    const response = { id: nextId('resp'), object: 'response', created_at: 1, model, output: [] as unknown[] };
    const event = (type: string, data: object) => serverEvent({ type, ...data }, type);
    yield event('response.created', { response: { ...response, status: 'in_progress' } });
    // The place of the item now open, or of the next one. It goes up when an item is done, so the
    // events of one item agree on it.
    let index = 0;
    let message: { id: string; text: string } | undefined;
    // Ends the open text message, if there is one. With none open it returns an empty string,
    // which adds nothing to the stream when yielded.
    const closeMessage = () => {
      if (!message) return '';
      // The id from itemOf is replaced by the one already announced, so that the client can match
      // the finished item to its deltas.
      const item = { ...itemOf({ text: message.text }), id: message.id };
      response.output.push(item);
      message = undefined;
      return event('response.output_item.done', { output_index: index++, item });
    };
    for await (const part of parts) {
      if ('text' in part) {
        if (!message) {
          message = { id: nextId('msg'), text: '' };
          const item = { type: 'message', id: message.id, role: 'assistant', status: 'in_progress', content: [] };
          yield event('response.output_item.added', { output_index: index, item });
        }
        message.text += part.text;
        const place = { item_id: message.id, output_index: index, content_index: 0 };
        yield event('response.output_text.delta', { ...place, delta: part.text });
        continue;
      }
      // Must come before the call's events, as it moves `index` on: with a text and then a call,
      // the message is item 0 and the call item 1.
      yield closeMessage();
      // This one object serves the added and done events and the final output, which keeps its id
      // and call_id the same in all of them.
      const item = itemOf(part);
      response.output.push(item);
      // The arguments are blank here because the delta event brings them; the done event then
      // repeats them in full.
      yield event('response.output_item.added', { output_index: index, item: { ...item, arguments: '' } });
      const argumentsText = JSON.stringify(part.input);
      yield event('response.function_call_arguments.delta', {
        item_id: item.id,
        output_index: index,
        delta: argumentsText,
      });
      yield event('response.output_item.done', { output_index: index++, item });
    }
    // A reply ending in text still has its message open. Closing it first puts it into
    // `response.output` before the completed event is written.
    yield closeMessage();
    yield event('response.completed', { response: { ...response, status: 'completed', usage: usageRecord(usage()) } });
  },
  // Unlike the stream, this makes an item of each part, so two texts in a row stay two messages.
  whole: ({ model }, parts, usage) => ({
    id: nextId('resp'),
    object: 'response',
    created_at: 1,
    status: 'completed',
    model,
    output: parts.map(itemOf),
    usage: usageRecord(usage),
  }),
  refusal: (status, message) => ({ error: { message, type: 'invalid_request_error', code: String(status) } }),
};
