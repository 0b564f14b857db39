/*
 * Speaks Bedrock's Converse format, whose streams are binary frames instead of lines of text. The
 * model and the choice to stream are read from the path, as the body type has neither. Parts
 * become numbered content blocks: neighbouring texts share a block in a stream, while a call opens
 * and closes its own. Usage goes into the last frame, when the parts have run out.
 */
import { crc32 } from 'node:zlib';
import { nextId, type Protocol, type ReplyPart, type Turn, type Usage } from './conversation.ts';

interface Block {
  text?: string;
  toolUse?: { name: string };
  toolResult?: { content: { text?: string; json?: unknown }[] };
}
interface Body {
  system?: Block[];
  messages: { role: 'user' | 'assistant'; content: Block[] }[];
  toolConfig?: { tools: { toolSpec?: { name: string } }[] };
}

const plain = (blocks: Block[] = []) => blocks.map(({ text = '' }) => text).join('\n');
const usageRecord = ({ input, output }: Usage) => ({
  inputTokens: input,
  outputTokens: output,
  totalTokens: input + output,
});

/** A frame of the vendor's event stream: lengths, typed headers, the payload, and checksums of both. */
function frame(type: string, payload: object): Buffer {
  // One byte for the name's length, the name, a type byte, two bytes for the value's length, the
  // value. ":event-type" with "messageStop" takes 1 + 11 + 1 + 2 + 11 = 26 bytes.
  const header = (name: string, value: string) => {
    const [key, text] = [Buffer.from(name), Buffer.from(value)];
    const size = Buffer.alloc(2);
    size.writeUInt16BE(text.length);
    // 7: a text.
    return Buffer.concat([Buffer.from([key.length]), key, Buffer.from([7]), size, text]);
  };
  const headers = Buffer.concat([
    header(':event-type', type),
    header(':content-type', 'application/json'),
    header(':message-type', 'event'),
  ]);
  const body = Buffer.from(JSON.stringify(payload));
  const uint32 = (value: number) => {
    const bytes = Buffer.alloc(4);
    bytes.writeUInt32BE(value);
    return bytes;
  };
  // The 16 are four numbers of 4 bytes: these two lengths and the two checksums. Headers of 100
  // bytes and a body of 40 make a total of 156. Lengths are in bytes, hence the buffers instead of
  // strings.
  const lengths = Buffer.concat([uint32(headers.length + body.length + 16), uint32(headers.length)]);
  // The first checksum covers the 8 bytes of lengths only, the last one all that precedes it, the
  // first checksum included. A change to the layout therefore has to be made before the sums are
  // taken.
  const checked = Buffer.concat([lengths, uint32(crc32(lengths)), headers, body]);
  return Buffer.concat([checked, uint32(crc32(checked))]);
}

const blockOf = (part: ReplyPart) =>
  'text' in part
    ? { text: part.text }
    : { toolUse: { toolUseId: nextId('tooluse'), name: part.tool, input: part.input } };

/** POST …/model/MODEL/converse and /converse-stream, of Amazon Bedrock. */
export const converse: Protocol = {
  // The model stands encoded in the path: `/model/large%3A1/converse-stream` gives "large:1". A
  // path without one gives an empty name.
  read: ({ system, messages, toolConfig }: Body, path) => ({
    model: decodeURIComponent(/model\/([^/]+)/.exec(path)?.[1] ?? ''),
    streams: path.includes('converse-stream'),
    system: plain(system),
    turns: messages.flatMap(({ role, content }): Turn[] => {
      // One message can hold several tool results beside text. The results become turns of their
      // own, placed before the rest; a message of results alone yields no turn for its sender.
      const results = content.flatMap(({ toolResult }) => toolResult ?? []);
      const calls = content.flatMap(({ toolUse }) => toolUse?.name ?? []);
      return [
        ...results.map((result): Turn => ({
          role: 'tool',
          text: result.content.map(({ text, json }) => text ?? JSON.stringify(json)).join('\n'),
        })),
        ...(calls.length || content.some(({ text }) => text) ? [{ role, text: plain(content), calls }] : []),
      ];
    }),
    tools: toolConfig?.tools.flatMap(({ toolSpec }) => toolSpec?.name ?? []) ?? [],
  }),
  streamType: 'application/vnd.amazon.eventstream',
  async *stream(_question, parts, usage) {
    yield frame('messageStart', { role: 'assistant' });
    // Raised when a block opens, so the first is 0. The parts text, text, call, text get the
    // indexes 0, 0, 1, 2.
    let contentBlockIndex = -1;
    let isTextOpen = false;
    let hasCalled = false;
    for await (const part of parts) {
      const isText = 'text' in part;
      // True for a call, and for a text that does not continue an open one. An open text block has
      // to be closed before the number goes up, as its stop frame bears the old index.
      if (!isText || !isTextOpen) {
        if (isTextOpen) yield frame('contentBlockStop', { contentBlockIndex });
        contentBlockIndex++;
      }
      // Only a call is announced by a start frame, which carries its id and name; a text block
      // begins with its first delta.
      if (!isText) {
        const start = { toolUse: { toolUseId: nextId('tooluse'), name: part.tool } };
        yield frame('contentBlockStart', { contentBlockIndex, start });
      }
      // The input travels as JSON text here, whereas blockOf leaves it as an object for the
      // undivided answer.
      const delta = isText ? { text: part.text } : { toolUse: { input: JSON.stringify(part.input) } };
      yield frame('contentBlockDelta', { contentBlockIndex, delta });
      if (!isText) yield frame('contentBlockStop', { contentBlockIndex });
      isTextOpen = isText;
      hasCalled ||= !isText;
    }
    // A reply that ends in text still has its block open; calls have closed theirs in the loop.
    if (isTextOpen) yield frame('contentBlockStop', { contentBlockIndex });
    yield frame('messageStop', { stopReason: hasCalled ? 'tool_use' : 'end_turn' });
    yield frame('metadata', { usage: usageRecord(usage()), metrics: { latencyMs: 1 } });
  },
  whole: (_question, parts, usage) => ({
    output: { message: { role: 'assistant', content: parts.map(blockOf) } },
    stopReason: parts.some(part => 'tool' in part) ? 'tool_use' : 'end_turn',
    usage: usageRecord(usage),
    metrics: { latencyMs: 1 },
  }),
  refusal: (_status, message) => ({ message }),
};
