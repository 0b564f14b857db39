/*
 * Offers the suggested questions of a conversation as buttons, and a waiting line while they are
 * being prepared. Nothing is shown while an answer runs or when there is neither a suggestion nor
 * a wait.
 */
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Spinner } from '#page/components/Spinner.tsx';
import type { Conversation } from './conversation/Conversation.ts';
import { useConversation } from './useConversation.ts';

/** Shorter waits aren't worth a line that comes and goes. */
const PATIENCE = 1200;

/**
 * Mounted for as long as the wait lasts, so its timer measures that wait: suggestions that arrive
 * after 800 ms show no line, those after 3 s show it from 1.2 s on.
 */
function Preparing() {
  const { t } = useTranslation('agent');
  const [isLong, setLong] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLong(true), PATIENCE);
    // Clears the timer when the suggestions arrive first or a new answer begins.
    return () => clearTimeout(timer);
  }, []);
  if (!isLong) return null;
  return (
    <output className="flex items-center gap-2 text-caption text-muted-foreground">
      <Spinner className="size-3.5" />
      {t('chat.followupsPreparing')}
    </output>
  );
}

interface FollowupsProps {
  conversation: Conversation;
  onAsk: (question: string) => void;
}

/** What could be asked next. */
export function Followups({ conversation, onAsk }: FollowupsProps) {
  const { t } = useTranslation('agent');
  const { items, loading } = useConversation(conversation, 'followups');
  const isRunning = useConversation(conversation, 'live') !== null;
  // The text of a suggestion is its React key below, so the items have to differ from one another.
  if (isRunning || (!items.length && !loading)) return null;
  return (
    <fieldset aria-label={t('chat.followups')} className="flex flex-wrap gap-1.5">
      {items.map(question => (
        <button
          key={question}
          type="button"
          title={question}
          className="rounded-2xl border border-border px-3 py-1 text-left text-caption transition-colors duration-150 hover:bg-accent"
          onClick={() => onAsk(question)}
        >
          {question}
        </button>
      ))}
      {!items.length && <Preparing />}
    </fieldset>
  );
}
