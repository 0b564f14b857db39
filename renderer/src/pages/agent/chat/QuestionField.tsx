/*
 * Draws a question form on top of the chat state it is given, which holds the draft and does the
 * asking and stopping. Enter and the send button both lead to the form's submit handler. While the
 * chat is busy, a stop button takes the place of send, and it can be pressed once there is
 * something `live`.
 */
import { ArrowUp, Square } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import type { AgentChatState } from './useAgentChat.ts';

export function QuestionField({ chat }: { chat: AgentChatState }) {
  const { t } = useTranslation('agent');
  const { draft, setDraft, ask, stop, busy, live } = chat;
  return (
    <form
      className="flex items-end gap-2 rounded-lg border border-border bg-card p-2 focus-within:border-ring"
      onSubmit={event => {
        // Keeps the browser from submitting the form itself, which would load the page anew.
        event.preventDefault();
        // Enter reaches this handler even while the send button is gone, so a busy chat has to be
        // checked here as well.
        if (!busy) void ask(draft);
      }}
    >
      <textarea
        aria-label={t('chat.placeholder')}
        placeholder={t('chat.placeholder')}
        value={draft}
        rows={1}
        className="field-sizing-content max-h-50 min-h-9 min-w-0 flex-1 resize-none bg-transparent px-2 py-1.5 outline-none placeholder:text-muted-foreground"
        onChange={event => setDraft(event.target.value)}
        onKeyDown={event => {
          // While an input method composes, Enter takes its suggestion.
          if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
          event.preventDefault();
          // Unlike `submit()`, `requestSubmit()` fires the submit event, without which the handler
          // above would not run.
          event.currentTarget.form?.requestSubmit();
        }}
      />
      {busy ? (
        <Button
          size="icon"
          variant="secondary"
          aria-label={t('chat.stop')}
          title={t('chat.stop')}
          disabled={!live}
          onClick={() => void stop()}
        >
          <Square aria-hidden fill="currentColor" />
        </Button>
      ) : (
        <Button type="submit" size="icon" aria-label={t('chat.send')} title={t('chat.send')} disabled={!draft.trim()}>
          <ArrowUp aria-hidden />
        </Button>
      )}
    </form>
  );
}
