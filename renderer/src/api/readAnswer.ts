import { parseInSteps } from './parseInSteps.ts';

/** What the host answered; a large answer comes as text. */
export const readAnswer = async <Value extends object>(answer: Promise<Value | string>): Promise<Value> => {
  const value = await answer;
  return typeof value === 'string' ? ((await parseInSteps(value)) as Value) : value;
};
