import { aiSwitch } from '#page/app/context/useAiEnabled.ts';
import { getDefaultCurrency } from '#page/config/currency.ts';
import { i18n } from '#page/config/i18n.ts';
import type { Clock } from './conversation/Conversation.ts';
import { Conversations } from './conversation/Conversations.ts';

/** An answer is read in words, not in frames: so often it grows on the screen, in milliseconds. */
const GROWTH = 40;

const clock: Clock = {
  now: () => Date.now(),
  // A page that has gone draws no frame any more.
  soon: then => void setTimeout(() => globalThis.requestAnimationFrame?.(then), GROWTH),
};

const known = new WeakMap<typeof window.qan, Conversations>();

/** The page's own: made when the first chat is shown, and there from then on. */
export function pageConversations(): Conversations {
  const { qan } = window;
  let conversations = known.get(qan);
  if (!conversations) {
    const language = () => i18n.resolvedLanguage ?? i18n.language;
    conversations = new Conversations({
      agent: qan.agent,
      ai: aiSwitch(),
      clock,
      language,
      currency: getDefaultCurrency,
    });
    known.set(qan, conversations);
  }
  return conversations;
}
