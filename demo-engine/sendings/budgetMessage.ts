import type { BudgetPeriodRecord } from '../records.ts';
import { moneyText, unallocatedText } from './billMessage.ts';
import type { Message } from './sendToChannel.ts';
import { wordsOf } from './words.ts';

interface Measured {
  /** Null where nobody knows. */
  spent: number | null;
  threshold: number;
  /** Accounts with the time whose bills are missing from it. */
  missing: readonly string[];
  /** Accounts of which it has only a part. */
  inPart?: readonly string[];
  /** What accounts cost that no cost centre bears. */
  unallocated?: number;
}

/** What a period has cost so far, if anybody knows, beside what it may cost. */
export function budgetMessage(
  name: string,
  { amount, currency }: BudgetPeriodRecord,
  { spent, threshold, missing, inPart = [], unallocated = 0 }: Measured,
  language: string,
): Message {
  const texts = wordsOf(language);
  const titled = (text: string) => `${texts.budget} ${name}: ${text}`;
  const money = (value: number) => moneyText(value, currency, language);
  const percent = (value: number, minimumFractionDigits = 0) =>
    new Intl.NumberFormat(language || 'en', {
      style: 'percent',
      minimumFractionDigits,
      maximumFractionDigits: 2,
    }).format(value / 100);
  const limits = `- ${texts.budget}: ${money(amount)}\n- ${texts.threshold}: ${percent(threshold)}`;
  if (spent === null) return { title: titled(texts.spendingUnknown), text: `- ${texts.unreadable}\n${limits}` };
  const share = (spent / amount) * 100;
  const listed = (label: string, accounts: readonly string[]) =>
    accounts.length > 0 ? `- ${label}: ${accounts.join(', ')}\n` : '';
  const left = unallocatedText({ unallocated, currency }, language);
  const lacks = listed(texts.missing, [...left, ...missing]) + listed(texts.inPart, inPart);
  return {
    title: titled(share < threshold ? texts.billsMissing : texts.used.replace('%', percent(share, 2))),
    text: `- ${texts.spent}: ${money(spent)}\n${lacks}${limits}`,
  };
}

/** That a month has no amount, by which its spending could be measured. */
export function noAmountMessage(name: string, month: string, language: string): Message {
  const { budget, noAmount, silent } = wordsOf(language);
  return { title: `${budget} ${name}: ${noAmount.replace('%', month)}`, text: `- ${silent}` };
}
