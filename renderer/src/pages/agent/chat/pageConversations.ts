import { aiSwitch } from '#page/app/context/useAiEnabled.ts';
import { i18n } from '#page/config/i18n.ts';
import type { Clock } from './conversation/Conversation.ts';
import { Conversations } from './conversation/Conversations.ts';

const clock: Clock = {
  now: () => Date.now(),
  nextFrame: then => void requestAnimationFrame(then),
};

const known = new WeakMap<typeof window.qan, Conversations>();

/** The page's own: made when the first chat is shown, and there from then on. */
export function pageConversations(): Conversations {
  const { qan } = window;
  let conversations = known.get(qan);
  if (!conversations) {
    const language = () => i18n.resolvedLanguage ?? i18n.language;
    conversations = new Conversations({ agent: qan.agent, ai: aiSwitch(), clock, language });
    known.set(qan, conversations);
  }
  return conversations;
}
