import type { BudgetPeriodRecord } from '../records.ts';
import { moneyText } from './billMessage.ts';
import type { Message } from './sendToChannel.ts';

const words = {
  en: {
    title: (name: string, share: string) => `Budget ${name}: ${share} used`,
    unknown: (name: string) => `Budget ${name}: spending unknown`,
    unreadable: "Its target can't be read",
    spent: 'Spent',
    budget: 'Budget',
    threshold: 'Threshold',
  },
  zh: {
    title: (name: string, share: string) => `预算 ${name}: 已使用 ${share}`,
    unknown: (name: string) => `预算 ${name}: 花费未知`,
    unreadable: '无法读取预算目标',
    spent: '实际花费',
    budget: '预算',
    threshold: '阈值',
  },
};

/** What a period has cost so far, if anybody knows, beside what it may cost. */
export function budgetMessage(
  name: string,
  { amount, currency }: BudgetPeriodRecord,
  { spent, threshold }: { spent: number | null; threshold: number },
  language: string,
): Message {
  const texts = language.startsWith('zh') ? words.zh : words.en;
  const limits = `- ${texts.budget}: ${moneyText(amount, currency)}\n- ${texts.threshold}: ${threshold}%`;
  if (spent === null) return { title: texts.unknown(name), text: `- ${texts.unreadable}\n${limits}` };
  const share = `${((spent / amount) * 100).toFixed(2)}%`;
  return { title: texts.title(name, share), text: `- ${texts.spent}: ${moneyText(spent, currency)}\n${limits}` };
}
