import type { JsonPieces } from '#bridge/table.ts';
import { parseInSteps } from './parseInSteps.ts';

/** What the host answered; a large answer comes as text. */
export const readAnswer = async <Value extends object>(answer: Promise<Value | JsonPieces>): Promise<Value> => {
  const value = await answer;
  return 'json' in value ? ((await parseInSteps(value.json)) as Value) : value;
};
