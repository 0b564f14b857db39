/*
 * Pins down what counts as an answer to a prompt field and how it is passed on, with one field and
 * one value per case.
 */
import { expect, test } from 'vitest';
import type { AgentPromptField } from '#bridge/agent.ts';
import { answersOf, isIncomplete } from './PromptCard.tsx';

/**
 * The fixed key must match the one under which the cases below store and expect their value.
 */
const field = (type: AgentPromptField['type'], required: boolean): AgentPromptField => ({
  key: 'answer',
  label: 'Answer',
  type,
  required,
});

test.each([
  ['a required choice without an answer', field('boolean', true), undefined, true, {}],
  ['"No" as an answer', field('boolean', true), false, false, { answer: false }],
  ['a typed number', field('number', true), '2.5', false, { answer: 2.5 }],
  ['zero', field('number', true), '0', false, { answer: 0 }],
  ['an optional number left empty', field('number', false), '', false, {}],
])('%s', (_case, asked, value, incomplete, answers) => {
  // `undefined` stands for a field nobody has touched, so its key is left out altogether. `false`
  // and `'0'` are kept, since they are answers.
  const values: Record<string, string | boolean> = value === undefined ? {} : { answer: value };
  expect(isIncomplete([asked], values)).toBe(incomplete);
  expect(answersOf([asked], values)).toEqual(answers);
});
