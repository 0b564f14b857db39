/** What a model is asked, whatever protocol carried it. */
export interface Question {
  model: string;
  system: string;
  turns: Turn[];
  /** Names of the offered tools. */
  tools: string[];
  streams: boolean;
}

export interface Turn {
  role: 'user' | 'assistant' | 'tool';
  text: string;
  /** Of an assistant's turn: the tools that it called. */
  calls?: string[];
}

export type ReplyPart = { text: string } | { tool: string; input: unknown };

export interface Usage {
  input: number;
  output: number;
}

export interface Protocol {
  read(body: never, path: string): Question;
  streamType: string;
  /** The answer as the vendor streams it, piece by piece. */
  stream(question: Question, parts: AsyncIterable<ReplyPart>, usage: () => Usage): AsyncIterable<string | Uint8Array>;
  /** The answer in one piece. */
  whole(question: Question, parts: ReplyPart[], usage: Usage): unknown;
  refusal(status: number, message: string): unknown;
}

export const textOf = (parts: ReplyPart[]): string => parts.map(part => ('text' in part ? part.text : '')).join('');
export const callsOf = (parts: ReplyPart[]) => parts.filter(part => 'tool' in part);

let count = 0;
export const nextId = (prefix: string): string => `${prefix}_${++count}`;

export const serverEvent = (data: unknown, event?: string): string =>
  `${event ? `event: ${event}\n` : ''}data: ${typeof data === 'string' ? data : JSON.stringify(data)}\n\n`;
