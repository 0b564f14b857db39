import type { BudgetPeriodRecord } from '../records.ts';
import { moneyText } from './billMessage.ts';
import type { Message } from './sendToChannel.ts';

const words = {
  en: {
    title: (name: string, share: string) => `Budget ${name}: ${share} used`,
    unknown: (name: string) => `Budget ${name}: spending unknown`,
    missing: (name: string) => `Budget ${name}: bills are missing`,
    lacks: 'Not included',
    unreadable: "Its target can't be read",
    spent: 'Spent',
    budget: 'Budget',
    threshold: 'Threshold',
  },
  zh: {
    title: (name: string, share: string) => `预算 ${name}: 已使用 ${share}`,
    unknown: (name: string) => `预算 ${name}: 花费未知`,
    missing: (name: string) => `预算 ${name}: 缺少部分账单`,
    lacks: '未计入',
    unreadable: '无法读取预算目标',
    spent: '实际花费',
    budget: '预算',
    threshold: '阈值',
  },
};

interface Measured {
  /** Null where nobody knows. */
  spent: number | null;
  threshold: number;
  /** Accounts with the time whose bills are missing from it. */
  missing: readonly string[];
}

/** What a period has cost so far, if anybody knows, beside what it may cost. */
export function budgetMessage(
  name: string,
  { amount, currency }: BudgetPeriodRecord,
  { spent, threshold, missing }: Measured,
  language: string,
): Message {
  const texts = language.startsWith('zh') ? words.zh : words.en;
  const limits = `- ${texts.budget}: ${moneyText(amount, currency)}\n- ${texts.threshold}: ${threshold}%`;
  if (spent === null) return { title: texts.unknown(name), text: `- ${texts.unreadable}\n${limits}` };
  const share = (spent / amount) * 100;
  const lacks = missing.length > 0 ? `- ${texts.lacks}: ${missing.join(', ')}\n` : '';
  return {
    title: share < threshold ? texts.missing(name) : texts.title(name, `${share.toFixed(2)}%`),
    text: `- ${texts.spent}: ${moneyText(spent, currency)}\n${lacks}${limits}`,
  };
}
