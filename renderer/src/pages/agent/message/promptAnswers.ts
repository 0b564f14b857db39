/*
 * Checks what was entered for an agent's prompt and turns it into the answers to send; values are
 * looked up by field key.
 */
import type { AgentPromptField } from '#bridge/agent.ts';

export type PromptValue = string | number | boolean;
export type PromptValues = Readonly<Record<string, PromptValue>>;

/**
 * Number('') and Number(' ') are 0, so blanks are ruled out first.
 */
const isNumber = (value: PromptValue) => String(value).trim() !== '' && Number.isFinite(Number(value));

/** What was typed can't be sent as what was asked for. */
const isMistyped = ({ type }: AgentPromptField, value: PromptValue | undefined): boolean =>
  type === 'number' && value !== undefined && value !== '' && !isNumber(value);

/**
 * False and 0 count as filled in. An optional number may stay empty, but "abc" blocks it.
 */
export const isIncomplete = (fields: readonly AgentPromptField[], values: PromptValues): boolean =>
  fields.some(field => {
    const value = values[field.key];
    return (field.required && (value === undefined || value === '')) || isMistyped(field, value);
  });

/** Everything but what was left empty; typed numbers as numbers. */
export function answersOf(fields: readonly AgentPromptField[], values: PromptValues): Record<string, PromptValue> {
  // Typed "7" becomes 7 here; in a text field it stays "7".
  const numbers = new Set(fields.filter(({ type }) => type === 'number').map(({ key }) => key));
  const filled = Object.entries(values).filter(([, value]) => value !== '');
  return Object.fromEntries(filled.map(([key, value]) => [key, numbers.has(key) ? Number(value) : value]));
}
