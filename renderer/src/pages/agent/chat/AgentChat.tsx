import { useEffect, useImperativeHandle, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { ToolStep } from '#bridge/agent.ts';
import { useAiEnabled } from '#page/app/context/useAiEnabled.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import type { AgentChatProps } from './AgentChatProps.ts';
import { AiDisabledState } from './AiDisabledState.tsx';
import { splitSentPrompt } from '../scope/scopedPrompt.ts';
import { EmptyChat } from './EmptyChat.tsx';
import { MarkdownContent } from './MarkdownContent.tsx';
import { PromptCard } from './PromptCard.tsx';
import { QuestionField } from './QuestionField.tsx';
import { ToolSteps } from './ToolSteps.tsx';
import { type AgentChatState, useAgentChat } from './useAgentChat.ts';

function Question({ text }: { text: string }) {
  return (
    <p className="max-w-[80%] self-end rounded-lg bg-secondary px-3.5 py-2 wrap-break-word whitespace-pre-wrap">
      {splitSentPrompt(text).label}
    </p>
  );
}

function Answer({ text, steps, error }: { text: string; steps: readonly ToolStep[]; error?: string | undefined }) {
  return (
    <div className="flex min-w-0 flex-col gap-2">
      <ToolSteps steps={steps} />
      {text && <MarkdownContent source={text} />}
      {error && (
        <p role="alert" className="wrap-break-word whitespace-pre-wrap text-destructive">
          {error}
        </p>
      )}
    </div>
  );
}

function Messages({ chat: { stored, live, respond } }: { chat: AgentChatState }) {
  const { t } = useTranslation('agent');
  const messages = stored.data ?? [];
  // A conversation that was read during its run holds the question already.
  const asked = messages.at(-1)?.role === 'user' ? undefined : live?.question;
  return (
    <>
      {messages.map(({ id, role, content, toolSteps, error }) =>
        role === 'user' ? (
          <Question key={id} text={content} />
        ) : (
          <Answer key={id} text={error ? '' : content} steps={toolSteps} error={error ? content : undefined} />
        ),
      )}
      {asked && <Question text={asked} />}
      {live && <Answer text={live.text} steps={live.toolSteps} error={live.error} />}
      {live?.prompts.map(request => (
        <PromptCard
          key={request.promptId}
          request={request}
          onRespond={response => respond(request.promptId, response)}
        />
      ))}
      {live && !live.error && (!live.text || live.notice) && (
        <output className="text-muted-foreground">{live.notice ?? t('chat.trace.waiting')}</output>
      )}
    </>
  );
}

/** A conversation with the agent, and the field for the next question. */
export function AgentChat({
  ref,
  sessionId: shownId = null,
  onSessionCreated,
  onActivity,
  onRunningChange,
  preparePrompt,
  aboveInput,
  inputFooter,
  emptyState,
}: AgentChatProps) {
  const chat = useAgentChat(shownId, session => onSessionCreated?.(session), preparePrompt);
  const { ask, setDraft, busy } = chat;
  useImperativeHandle(ref, () => ({ send: text => void ask(text), draft: setDraft, clearDraft: () => setDraft('') }), [
    ask,
    setDraft,
  ]);
  const told = useRef({ onActivity, onRunningChange });
  useEffect(() => {
    told.current = { onActivity, onRunningChange };
  });
  useEffect(() => {
    told.current.onRunningChange?.(busy);
    if (!busy) told.current.onActivity?.();
  }, [busy]);
  const { sessionId, stored, live } = chat;
  const scroller = useRef<HTMLDivElement>(null);
  const atEnd = useRef(true);
  useEffect(() => {
    atEnd.current = true;
  }, [sessionId]);
  useEffect(() => {
    // Who scrolled back to read stays there.
    if (atEnd.current) scroller.current?.scrollTo({ top: scroller.current.scrollHeight });
  }, [stored.data, live]);

  const ai = useAiEnabled();
  if (ai.ready && !ai.enabled) return <AiDisabledState />;

  const isEmpty = !live && !stored.loading && !stored.error && !stored.data?.length;
  return (
    <div className="flex min-h-0 min-w-0 flex-1 flex-col">
      <div
        ref={scroller}
        className="min-h-0 flex-1 overflow-y-auto px-4"
        onScroll={({ currentTarget: { scrollHeight, scrollTop, clientHeight } }) => {
          atEnd.current = scrollHeight - scrollTop - clientHeight < 40;
        }}
      >
        <div className="mx-auto flex min-h-full max-w-3xl flex-col gap-5 py-5">
          {stored.loading && !live && <LoadingState />}
          {stored.error && <QueryErrorState error={stored.cause} onRetry={stored.refresh} />}
          {isEmpty ? (
            (emptyState ?? <EmptyChat onAsk={question => void chat.ask(question)} />)
          ) : (
            <Messages chat={chat} />
          )}
        </div>
      </div>
      <div className="mx-auto w-full max-w-3xl px-4 pt-2 pb-4">
        {aboveInput}
        <QuestionField chat={chat} />
        {inputFooter}
      </div>
    </div>
  );
}
