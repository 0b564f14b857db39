/*
 * Speaks Google's generateContent format. The model and the choice to stream come from the path,
 * the rest from the body. Parts map one to one onto chunks, so there are no blocks to open or
 * close, and a call goes out complete. A closing chunk adds the finish reason and the usage.
 */
import { serverEvent, type Protocol, type ReplyPart, type Turn, type Usage } from './conversation.ts';

interface Part {
  text?: string;
  functionCall?: { name: string };
  functionResponse?: { response: unknown };
}
interface Body {
  contents: { role?: string; parts: Part[] }[];
  systemInstruction?: { parts: Part[] };
  tools?: { functionDeclarations?: { name: string }[] }[];
}

const plain = (parts: Part[] = []) => parts.map(({ text = '' }) => text).join('\n');
const usageRecord = ({ input, output }: Usage) => ({
  promptTokenCount: input,
  candidatesTokenCount: output,
  totalTokenCount: input + output,
});
/**
 * The arguments stay an object, also in a stream, and the call gets no id.
 */
const partOf = (part: ReplyPart) =>
  'text' in part ? { text: part.text } : { functionCall: { name: part.tool, args: part.input } };

/** POST …/models/MODEL:generateContent and :streamGenerateContent, of Google. */
export const gemini: Protocol = {
  // The name runs up to the last colon before the query:
  // `/models/large:1:streamGenerateContent?alt=sse` gives "large:1".
  read: ({ contents, systemInstruction, tools = [] }: Body, path) => ({
    model: decodeURIComponent(/models\/([^/?]+):/.exec(path)?.[1] ?? ''),
    streams: path.includes(':stream'),
    system: plain(systemInstruction?.parts),
    turns: contents.map(({ role, parts }): Turn => {
      // A content holding tool answers becomes a single tool turn, with several answers joined by
      // commas.
      const answers = parts.flatMap(part => part.functionResponse ?? []);
      if (answers.length) return { role: 'tool', text: answers.map(({ response }) => JSON.stringify(response)).join() };
      return {
        role: role === 'model' ? 'assistant' : 'user',
        text: plain(parts),
        calls: parts.flatMap(({ functionCall }) => functionCall?.name ?? []),
      };
    }),
    tools: tools.flatMap(({ functionDeclarations = [] }) => functionDeclarations.map(({ name }) => name)),
  }),
  streamType: 'text/event-stream',
  async *stream(_question, parts, usage) {
    const chunk = (content: object[], more: object = {}) =>
      serverEvent({ candidates: [{ index: 0, content: { role: 'model', parts: content }, ...more }] });
    for await (const part of parts) yield chunk([partOf(part)]);
    // Sent even if the reply had no parts, so the client still gets an ending. The reason is STOP
    // after calls too; usage() is read here because the loop has drained the parts by now.
    yield serverEvent({
      candidates: [{ index: 0, content: { role: 'model', parts: [{ text: '' }] }, finishReason: 'STOP' }],
      usageMetadata: usageRecord(usage()),
    });
  },
  whole: (_question, parts, usage) => ({
    candidates: [{ index: 0, content: { role: 'model', parts: parts.map(partOf) }, finishReason: 'STOP' }],
    usageMetadata: usageRecord(usage),
  }),
  refusal: (status, message) => ({ error: { code: status, message, status: 'FAILED_PRECONDITION' } }),
};
