import type { AgentSendParams } from '#bridge/agent.ts';
import { agentLanguageInstruction } from '../prompts/turnPrompts.ts';
import type { CompleteOnceOn } from './engineDispatch.ts';
import { FOLLOWUPS_ALLOCATION_PROMPT, FOLLOWUPS_SYSTEM_PROMPT, FOLLOWUPS_VTAG_PROMPT } from './followupPrompts.ts';
import { shortened } from './shortened.ts';

const QUESTION_LENGTH = 1500;
const ANSWER_LENGTH = 5000;
/** Models are asked for less, but don't count. A longer one is left out: half a question asks for something else. */
const MOST_LENGTH = 120;
const MOST_FOLLOWUPS = 3;

// What the agent can't do must not be offered as a question to it, whatever the model thinks.
const MONEY_RESOURCE_WORDS =
  '转账|转到|转入|转移|提现|充值|付款|退款|购买|续费|下单|开通|关停|停用|注销|释放|扩容|缩容|升配|降配|提工单|联系客服';
const EN_MONEY_RESOURCE_WORDS =
  'transfer|withdraw|top up|pay|refund|buy|purchase|renew|place an? order|enable|shut down|stop|deactivate|cancel|close|release|scale (?:up|down|out|in)|upgrade|downgrade|open a ticket|contact support';
const beginsWith = (words: string) =>
  new RegExp(`^\\s*(?:please\\s+)?(?:${words.replaceAll(' ', '\\s+')})(?!\\w)`, 'i');

const MONEY_RESOURCE = [new RegExp(MONEY_RESOURCE_WORDS), beginsWith(EN_MONEY_RESOURCE_WORDS)];
const ACTION_SUGGESTION = [
  new RegExp(`${MONEY_RESOURCE_WORDS}|删除|绑定|解绑|修改配置`),
  beginsWith(`${EN_MONEY_RESOURCE_WORDS}|delete|remove|bind|unbind|change (?:the )?config\\w*`),
];

/**
 * A web address, which "t3.large" is not. Once it is asked it counts as the user's own, so that the model could open
 * one of its own making.
 */
const ADDRESS =
  /:\/\/|(?:\d\.\d+){3}|\w\.(?!(?:[\w-]+\.)?(?:nano|micro|small|medium|\w*large|metal)(?![\w-]))[a-z]{2,}/i;

export type Surface = NonNullable<AgentSendParams['surface']>;
const PROFILES: Record<Surface, { systemPrompt: string; blocked: RegExp[] }> = {
  analysis: { systemPrompt: FOLLOWUPS_SYSTEM_PROMPT, blocked: ACTION_SUGGESTION },
  allocation: { systemPrompt: FOLLOWUPS_ALLOCATION_PROMPT, blocked: MONEY_RESOURCE },
  vtag: { systemPrompt: FOLLOWUPS_VTAG_PROMPT, blocked: ACTION_SUGGESTION },
};

/** The list in a reply, whatever stands around it. */
function readList(reply: string): unknown[] {
  try {
    const list = JSON.parse(reply.slice(reply.indexOf('['), reply.lastIndexOf(']') + 1)) as unknown;
    return Array.isArray(list) ? list : [];
  } catch {
    return [];
  }
}

/** At most three questions that the user may want to ask next. */
export async function generateFollowups(
  complete: CompleteOnceOn,
  engineId: string,
  {
    prompt,
    answer,
    surface = 'analysis',
    language,
  }: { prompt: string; answer: string; surface?: Surface; language: string },
): Promise<string[]> {
  const { systemPrompt, blocked } = PROFILES[surface];
  const exchange = `Question: ${shortened(prompt, QUESTION_LENGTH)}\nAnswer: ${answer.slice(0, ANSWER_LENGTH)}`;
  const reply = await complete(engineId, exchange, systemPrompt + agentLanguageInstruction(language));
  const questions = readList(reply)
    .filter(item => typeof item === 'string')
    .map(item => item.trim())
    .filter(item => item && item.length <= MOST_LENGTH && ![ADDRESS, ...blocked].some(pattern => pattern.test(item)));
  return [...new Set(questions)].slice(0, MOST_FOLLOWUPS);
}
