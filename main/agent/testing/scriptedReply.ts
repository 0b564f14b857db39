import { setTimeout as sleep } from 'node:timers/promises';
import { withoutScope } from './demoModel.ts';
import type { Question, ReplyPart } from './protocols/conversation.ts';

export interface Refusal {
  status: number;
  message: string;
}
export type Reply = Refusal | AsyncIterable<ReplyPart>;

const never = new Promise<never>(() => {});

async function* say(text: string): AsyncIterable<ReplyPart> {
  for (const word of text.match(/\s*\S+/g) ?? []) yield { text: word };
}

/** The offered tool of that name, whatever its engine put in front of it. */
const offered = ({ tools }: Question, name: string) =>
  tools.find(tool => tool === name || tool.endsWith(`__${name}`)) ?? name;

/**
 * What the first word of the user's prompt orders:
 *
 *     answer TEXT        says TEXT
 *     call TOOL [JSON]   calls the tool, then says what it answered
 *     endless TOOL       calls the tool after every answer, as long as it may
 *     silence [TEXT]     says TEXT, then nothing more, and doesn't end
 *     tokens COUNT RATE  says so many words, so many a second
 *     401, 429, 500, …   refuses with this status
 */
export function scriptedReply(question: Question): Reply | undefined {
  const asked = question.turns.findLastIndex(({ role }) => role === 'user');
  const [, order = '', rest = ''] = /^\s*(\S+)\s*([^]*)$/.exec(withoutScope(question.turns[asked]?.text ?? '')) ?? [];
  const answers = question.turns.slice(asked + 1).filter(({ role }) => role === 'tool');
  if (/^[45]\d\d$/.test(order)) return { status: Number(order), message: rest || `Scripted refusal ${order}` };
  switch (order) {
    case 'answer':
      return say(rest);
    case 'call':
    case 'endless': {
      if (answers.length > 0 && (order === 'call' || question.tools.length === 0)) return say(answers.at(-1)!.text);
      const [, name = '', input = ''] = /^(\S+)\s*([^]*)$/.exec(rest) ?? [];
      return (async function* () {
        yield { tool: offered(question, name), input: input ? (JSON.parse(input) as unknown) : {} };
      })();
    }
    case 'silence':
      return (async function* () {
        yield* say(rest);
        await never;
      })();
    case 'tokens': {
      const [count = 100, rate = 100] = rest.split(/\s+/).map(Number);
      return (async function* () {
        const started = performance.now();
        for (let index = 0; index < count; index++) {
          const wait = started + (index * 1000) / rate - performance.now();
          if (wait > 1) await sleep(wait);
          yield { text: `word${index} ` };
        }
      })();
    }
    default:
      return undefined;
  }
}
