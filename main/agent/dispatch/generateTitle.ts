/*
 * Asks an engine for a one-off completion that names a chat after its first message, and cleans
 * the reply down to a single short line. The message goes in shortened, and what comes back loses
 * its quotes, further lines and excess length.
 */
import { limitText } from '../limitText.ts';
import { agentLanguageInstruction } from '../prompts/turnPrompts.ts';
import type { CompleteOnceOn } from './engineDispatch.ts';
import { shortened } from './shortened.ts';

const QUESTION_LENGTH = 800;
const TITLE_LENGTH = 40;

const TITLE_SYSTEM_PROMPT = `You make titles for conversations. You are given the first message of a conversation. Never answer it, carry it out or comment on it: only summarise what it asks.
The title is in the app's interface language. It is short (a few words, at most ${TITLE_LENGTH} characters) and captures the intent. It has no punctuation, quotes, emoji, prefixes or suffixes. Output the title alone.
Examples:
"Why did our AWS bill go up so much last month?" → AWS cost rise last month
"帮我看看哪些服务器可以降配" → 可降配的服务器`;

const withoutQuotes = (text: string) => text.trim().replace(/^["'“”「」]+|["'“”「」]+$/g, '');

/** A title for a new chat, or null when the engine has none to offer. */
export async function generateTitle(
  complete: CompleteOnceOn,
  engineId: string,
  userPrompt: string,
  language: string,
): Promise<string | null> {
  const prompt = `[First user message]\n${shortened(userPrompt, QUESTION_LENGTH)}\n\nOutput only a short title for this conversation. Do not answer the message.`;
  const reply = await complete(engineId, prompt, TITLE_SYSTEM_PROMPT + agentLanguageInstruction(language));
  // The quotes go twice because a reply like "Cost rise" with a remark on the next line has its
  // closing quote inside the text. It reaches the end only once the first line is cut out.
  const [firstLine = ''] = withoutQuotes(reply)
    .trim()
    .split(/[\r\n]/);
  return limitText(withoutQuotes(firstLine), TITLE_LENGTH).trim() || null;
}
